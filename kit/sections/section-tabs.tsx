import { englishTranslator } from '@orvelle/app-core/i18n/english-translator.ts';
import { tDynamic } from '@orvelle/app-core/i18n/t-dynamic.ts';
import type { HostSeam, NavigationSeam, SeamLinkProps } from '@orvelle/app-core/seams/seam-types.ts';
import { withSeams } from '@orvelle/app-core/seams/test-seams.tsx';
import { SectionTabs } from '@orvelle/ui/screens/_shared/section-tabs.tsx';
import { PanelTop } from 'lucide-react';
import type { MouseEvent } from 'react';
import { createStore, useStore } from 'zustand';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Section tabs', icon: PanelTop, Specimens };

const pathname = createStore(() => '/admin/api-keys');

function Link(props: SeamLinkProps) {
  function follow(event: MouseEvent) {
    event.preventDefault();
    pathname.setState(props.href);
  }
  return <a {...props} href={props.href} onClick={follow} />;
}

const Host = withSeams({
  link: { Link },
  host: { useRole: () => 'admin', useOrgRole: () => 'owner' } as HostSeam,
  navigation: { usePathname: () => useStore(pathname), canNavigate: (_href) => true } as NavigationSeam,
});

function Specimens() {
  const tabs = <SectionTabs section="admin" resolveTitle={(key) => tDynamic(englishTranslator, key)} />;
  return (
    <Host>
      <Specimen title="With room" wide className="block">
        {tabs}
      </Specimen>
      <Specimen title="Without: the row scrolls" className="block">
        {tabs}
      </Specimen>
    </Host>
  );
}
