import { Fragment, type ReactNode } from 'react';
import { clientConfig } from '../lib/config.ts';
import { ChatControllerHost } from './chat-controller-host.tsx';
import { SidePanelProvider } from './side-panel-provider.tsx';

const ControllerHost = clientConfig.agentsEnabled ? ChatControllerHost : Fragment;

/** Around the router: the chat page and the side panel share one conversation, and a run outlives both. */
export const ChatShellProvider = ({ children }: { children?: ReactNode }) => (
  <SidePanelProvider>
    <ControllerHost>{children}</ControllerHost>
  </SidePanelProvider>
);
