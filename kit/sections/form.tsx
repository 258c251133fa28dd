import { zodResolver } from '@hookform/resolvers/zod';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { Checkbox } from '@orvelle/ui/components/ui/checkbox.tsx';
import {
  Form,
  FormControl,
  FormDescription,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
} from '@orvelle/ui/components/ui/form.tsx';
import { Input } from '@orvelle/ui/components/ui/input.tsx';
import { NativeSelect } from '@orvelle/ui/components/ui/native-select.tsx';
import { ClipboardPen } from 'lucide-react';
import { useEffect } from 'react';
import { useForm } from 'react-hook-form';
import { z } from 'zod';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Form', icon: ClipboardPen, Specimens };

const schema = z.object({
  name: z.string().trim().min(2, 'Type at least two letters.'),
  currency: z.string().min(1, 'Choose the currency you count in.'),
  agreed: z.boolean().refine(Boolean, 'Agree to the terms to go on.'),
});

function WorkspaceForm({ showsErrors = false }) {
  const form = useForm({
    resolver: zodResolver(schema),
    defaultValues: { name: '', currency: '', agreed: false },
  });
  useEffect(() => {
    if (showsErrors) void form.trigger();
  }, [showsErrors, form]);

  return (
    <Form {...form}>
      <form noValidate className="grid w-full max-w-sm gap-5" onSubmit={form.handleSubmit(() => {})}>
        <FormField
          control={form.control}
          name="name"
          render={({ field }) => (
            <FormItem>
              <FormLabel>Workspace name</FormLabel>
              <FormControl>
                <Input {...field} />
              </FormControl>
              <FormDescription>Everyone you invite sees it.</FormDescription>
              <FormMessage />
            </FormItem>
          )}
        />
        <FormField
          control={form.control}
          name="currency"
          render={({ field }) => (
            <FormItem>
              <FormLabel>Base currency</FormLabel>
              <FormControl>
                <NativeSelect {...field}>
                  <option value="">Choose</option>
                  <option value="EUR">Euro</option>
                  <option value="SEK">Swedish krona</option>
                </NativeSelect>
              </FormControl>
              <FormMessage />
            </FormItem>
          )}
        />
        <FormField
          control={form.control}
          name="agreed"
          render={({ field }) => (
            <FormItem className="grid-cols-[auto_1fr] items-center gap-x-3">
              <FormControl>
                <Checkbox ref={field.ref} checked={field.value} onCheckedChange={field.onChange} />
              </FormControl>
              <FormLabel>I agree to the terms</FormLabel>
              <FormMessage className="col-span-full" />
            </FormItem>
          )}
        />
        <div className="flex items-center gap-3">
          <Button type="submit">Save</Button>
          <p role="status" className="text-muted-foreground">
            {form.formState.isSubmitSuccessful && 'Saved.'}
          </p>
        </div>
      </form>
    </Form>
  );
}

function Specimens() {
  return (
    <>
      <Specimen title="Untouched">
        <WorkspaceForm />
      </Specimen>
      <Specimen title="With errors">
        <WorkspaceForm showsErrors />
      </Specimen>
    </>
  );
}
