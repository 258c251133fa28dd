import type { ReactNode } from 'react';
import type { AppCoreSeams } from './seam-types.ts';
import { AppCoreProvider } from './seams.tsx';

/** For tests: a wrapper whose host binds only the slices that are given. */
export const withSeams =
  (slices: Partial<AppCoreSeams>) =>
  ({ children }: { children?: ReactNode }) => (
    <AppCoreProvider seams={slices as AppCoreSeams}>{children}</AppCoreProvider>
  );
