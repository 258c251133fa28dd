import { zodResolver } from '@hookform/resolvers/zod';
import { withSeams } from '@orvelle/app-core/seams/test-seams.tsx';
import { cleanup, render, renderHook, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useForm } from 'react-hook-form';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { z } from 'zod';
import { fieldFailures } from './field-failures.ts';
import {
  Form,
  FormControl,
  FormDescription,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
  useFormField,
} from './form.tsx';
import { Input } from './input.tsx';

afterEach(cleanup);

const KEY = 'wealth.onboarding.base_currency_label';
const schema = z.object({
  name: z.string().min(2, 'Too short').max(4, 'Too long'),
  currency: z.string().min(1, KEY),
});

function Profile({ analyticsId }: { analyticsId?: string }) {
  const form = useForm({
    resolver: zodResolver(schema),
    mode: 'onChange',
    defaultValues: { name: '', currency: '' },
  });
  const refuse = () => form.setError('name', { type: 'taken', message: 'That name is taken' });
  return (
    <Form {...form} analyticsId={analyticsId}>
      <form noValidate onSubmit={form.handleSubmit(refuse)}>
        <FormField
          control={form.control}
          name="name"
          render={({ field }) => (
            <FormItem>
              <FormLabel>Name</FormLabel>
              <FormControl>
                <Input {...field} />
              </FormControl>
              <FormDescription>As on your passport</FormDescription>
              <FormMessage />
            </FormItem>
          )}
        />
        <FormField
          control={form.control}
          name="currency"
          render={({ field, fieldState }) => (
            <FormItem>
              <FormLabel htmlFor="own-id">Currency</FormLabel>
              <FormControl>
                <Input id="own-id" {...field} />
              </FormControl>
              <FormMessage>{fieldState.error && 'Choose a currency'}</FormMessage>
            </FormItem>
          )}
        />
        <button type="submit">Save</button>
      </form>
    </Form>
  );
}

function setUp(analyticsId?: string) {
  const track = vi.fn();
  const wrapper = withSeams({ analytics: { track, needsConsentBanner: () => false } });
  const { rerender } = render(<Profile analyticsId={analyticsId} />, { wrapper });
  return {
    track,
    name: screen.getByRole('textbox', { name: 'Name' }),
    currency: screen.getByRole('textbox', { name: 'Currency' }),
    save: () => userEvent.click(screen.getByRole('button', { name: 'Save' })),
    redraw: () => rerender(<Profile analyticsId={analyticsId} />),
  };
}

describe('a field', () => {
  it('takes the focus when it fails, and reads out its hint and then its error until it is mended', async () => {
    const { name, save } = setUp();
    await save();
    expect(document.activeElement).toBe(name);
    expect(screen.getByRole('textbox', { description: 'As on your passport Too short' })).toBe(name);
    expect([name.getAttribute('aria-invalid'), screen.getByText('Name').dataset.error]).toEqual([
      'true',
      'true',
    ]);
    expect(screen.getByText('Choose a currency')).toBeTruthy();
    expect(screen.queryByText(KEY)).toBeNull();

    await userEvent.keyboard('Nora');
    expect(screen.getByRole('textbox', { description: 'As on your passport' })).toBe(name);
    expect([name.getAttribute('aria-invalid'), screen.getByText('Name').dataset.error]).toEqual([
      'false',
      'false',
    ]);
  });

  it('cannot be read outside a FormField', () => {
    expect(() => renderHook(useFormField)).toThrow('useFormField should be used within <FormField>');
  });
});

describe('form_error', () => {
  it('is sent once for each field and attempt, and never before a submit', async () => {
    const { track, name, save, redraw } = setUp();
    await userEvent.type(name, 'N');
    expect(screen.getByText('Too short')).toBeTruthy();
    expect(track).not.toHaveBeenCalled();

    await save();
    redraw();
    const attempt = [
      ['form_error', { form: 'currency+name', field: 'name', code: 'too_small' }],
      ['form_error', { form: 'currency+name', field: 'currency', code: KEY }],
    ];
    expect(track.mock.calls).toEqual(attempt);

    await save();
    expect(track.mock.calls).toEqual([...attempt, ...attempt]);
  });

  it("is sent for the service's refusal, and while editing only for rules new to the attempt", async () => {
    const { track, name, currency, save } = setUp('profile');
    await userEvent.type(name, 'Nora');
    await userEvent.type(currency, 'EUR');
    await save();
    await userEvent.type(name, 'xy{Backspace}{Backspace}z');
    expect(track.mock.calls.map(([, { form, code }]) => `${form} ${code}`)).toEqual([
      'profile taken',
      'profile too_big',
    ]);
  });

  it('names nested fields by their path, and passes on nothing that was typed', () => {
    const errors = {
      ref: { type: 'text' },
      host: { type: 'custom', message: 'bank.lindqvist.example', ref: { type: 'text' } },
      owners: [undefined, { type: { type: 'required', message: 'Nora is not a type' } }],
    };
    expect(fieldFailures(errors)).toEqual([
      { field: 'host', code: 'custom' },
      { field: 'owners.1.type', code: 'required' },
    ]);
  });
});
