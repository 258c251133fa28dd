import type { ColumnDefTemplate } from '@tanstack/react-table';
import type { ReactNode } from 'react';

interface ColumnContentProps<Context extends object> {
  template: ColumnDefTemplate<Context> | undefined;
  context: Context;
}

/**
 * Draws a column's header or cell. The template is called, not mounted as a component: screens make their
 * columns anew when the sort changes, and a new component would drop the keyboard's focus and open menus.
 */
export function ColumnContent<Context extends object>({
  template,
  context,
}: ColumnContentProps<Context>): ReactNode {
  return typeof template === 'function' ? template(context) : template;
}
