import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import type { ReactNode } from 'react';
import { PageContent, PageHeader } from '../../components/ui/page.tsx';

export interface AdminScreenProps {
  /** The shell's own chrome: the console's row of tabs. */
  children?: ReactNode;
}

interface AdminFrameProps {
  chrome: ReactNode;
  title: string;
  description?: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
}

/** What every screen of the console stands in: the tabs, then its header, then itself. */
export function AdminFrame({ chrome, title, children, ...header }: AdminFrameProps) {
  const { chromeDrawsTitle } = useHostSeam();
  return (
    <PageContent className="flex flex-col gap-6">
      {chrome && <div className="under-panel-button:mr-11">{chrome}</div>}
      <PageHeader title={chromeDrawsTitle ? undefined : title} {...header} />
      {children}
    </PageContent>
  );
}
