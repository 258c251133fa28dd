import { type ClassValue, clsx } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

/** The theme's own sizes, shadows and corners must be named here, or a text colour would drop a text size. */
const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: ['nav', 'prose', 'hero', 'hero-sm'],
      shadow: ['raised', 'quiet', 'card', 'popover', 'dialog'],
    },
    classGroups: { rounded: ['squircle', 'squircle-lg'] },
  },
});

/** Joins class names; of two that set the same thing the later wins. */
export const cx = (...classes: ClassValue[]) => merge(clsx(classes));
