import type { LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';

/** One page of the kit. Every file in `sections/` exports one as `section`, and is found by that. */
export interface Section {
  title: string;
  icon: LucideIcon;
  Specimens: ComponentType;
}
