import { AppCoreProvider as SeamsProvider } from '@orvelle/app-core/seams/seams.tsx';
import type { ReactNode } from 'react';
import { seams } from './seams/seams.ts';

export function AppCoreProvider({ children }: { children?: ReactNode }) {
  return <SeamsProvider seams={seams}>{children}</SeamsProvider>;
}
