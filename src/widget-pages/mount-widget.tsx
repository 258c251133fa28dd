import type { WidgetView } from '@orvelle/ui/components/mcp-widgets/widget-views.ts';
import type { WidgetProps } from '@orvelle/ui/components/mcp-widgets/wording.ts';
import { ignoreStrayPresses } from '@orvelle/ui/lib/stray-press.ts';
import { useMemo } from 'react';
import { createRoot } from 'react-dom/client';
import { followHost } from './host-view.ts';
import { pageTranslator } from './page-translator.ts';

function Page({ View, view }: { View: WidgetView; view: WidgetProps['view'] }) {
  const t = useMemo(() => pageTranslator(view.locale), [view.locale]);
  return <View view={view} t={t} />;
}

/**
 * Makes the page one widget. Whoever serves the page writes their origin into it: no link leads elsewhere.
 * @public The build writes each page's call of it.
 */
export function mountWidget(View: WidgetView) {
  const webOrigin = document.querySelector<HTMLMetaElement>('meta[name=web-origin]')?.content ?? '';
  const root = createRoot(document.getElementById('root')!);
  ignoreStrayPresses();
  followHost(webOrigin, (view) => {
    document.documentElement.classList.toggle('dark', view.theme === 'dark');
    root.render(<Page View={View} view={view} />);
  });
}
