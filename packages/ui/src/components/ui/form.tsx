import { useRender } from '@base-ui/react/use-render';
import { type ComponentProps, createContext, type ReactElement, use, useId, useMemo } from 'react';
import {
  Controller,
  type ControllerProps,
  type FieldPath,
  type FieldValues,
  FormProvider,
  type FormProviderProps,
  useFormContext,
  useFormState,
} from 'react-hook-form';
import { cx } from '../../lib/cx.ts';
import { FieldDescription } from './field.tsx';
import { FormErrorReporter } from './form-error-reporter.tsx';
import { Label } from './label.tsx';

const FormFieldContext = createContext<{ name: string } | null>(null);
const FormItemContext = createContext({ id: '' });

/** Takes everything `useForm` returned, spread in. Failed submits are reported under `analyticsId`. */
export function Form<Values extends FieldValues, Context, Output>({
  analyticsId,
  children,
  ...methods
}: FormProviderProps<Values, Context, Output> & { analyticsId?: string }) {
  return (
    <FormProvider {...methods}>
      <FormErrorReporter formId={analyticsId} />
      {children}
    </FormProvider>
  );
}

export function FormField<Values extends FieldValues, Name extends FieldPath<Values>, Output = Values>(
  props: ControllerProps<Values, Name, Output>,
) {
  const field = useMemo(() => ({ name: props.name }), [props.name]);
  return (
    <FormFieldContext value={field}>
      <Controller {...props} />
    </FormFieldContext>
  );
}

export function useFormField() {
  const field = use(FormFieldContext);
  if (!field) throw new Error('useFormField should be used within <FormField>');
  const { name } = field;
  const { id } = use(FormItemContext);
  const { getFieldState } = useFormContext();
  const formState = useFormState({ name });
  return {
    id,
    name,
    formItemId: `${id}-form-item`,
    formDescriptionId: `${id}-form-item-description`,
    formMessageId: `${id}-form-item-message`,
    ...getFieldState(name, formState),
  };
}

export function FormItem({ className, ...props }: ComponentProps<'div'>) {
  const id = useId();
  const item = useMemo(() => ({ id }), [id]);
  return (
    <FormItemContext value={item}>
      <div data-slot="form-item" className={cx('grid gap-2', className)} {...props} />
    </FormItemContext>
  );
}

export function FormLabel({ className, ...props }: ComponentProps<typeof Label>) {
  const { error, formItemId } = useFormField();
  return (
    <Label
      data-slot="form-label"
      data-error={Boolean(error)}
      htmlFor={formItemId}
      className={cx('data-[error=true]:text-destructive', className)}
      {...props}
    />
  );
}

type FormControlProps = Omit<ComponentProps<'div'>, 'children'> & { children: ReactElement };

/** Ties its one child to the field's label, description and message. The child's own attributes win. */
export function FormControl({ children, ...props }: FormControlProps) {
  const { error, formItemId, formDescriptionId, formMessageId } = useFormField();
  return useRender({
    render: children,
    props: {
      'data-slot': 'form-control',
      id: formItemId,
      'aria-describedby': error ? `${formDescriptionId} ${formMessageId}` : formDescriptionId,
      'aria-invalid': Boolean(error),
      ...props,
    },
  });
}

export function FormDescription(props: ComponentProps<typeof FieldDescription>) {
  const { formDescriptionId } = useFormField();
  return <FieldDescription data-slot="form-description" id={formDescriptionId} {...props} />;
}

/** Children win over the error's message: where that is a message key, pass the translated sentence. */
export function FormMessage({ className, children, ...props }: ComponentProps<'p'>) {
  const { error, formMessageId } = useFormField();
  const body = children ?? error?.message;
  if (!body) return null;
  return (
    <p
      data-slot="form-message"
      id={formMessageId}
      className={cx('text-sm text-destructive', className)}
      {...props}
    >
      {body}
    </p>
  );
}
