import type { ComponentProps, ElementType } from 'react';

/** The props of a headless part once the kit has styled it: classes are merged, so they must be text. */
export type StyledProps<Part extends ElementType> = Omit<ComponentProps<Part>, 'className'> & {
  className?: string;
};
