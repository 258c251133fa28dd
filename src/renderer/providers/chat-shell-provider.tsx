import type { ReactNode } from 'react';
import { SidePanelProvider } from './side-panel-provider.tsx';

export const ChatShellProvider = ({ children }: { children?: ReactNode }) => (
  <SidePanelProvider>{children}</SidePanelProvider>
);
