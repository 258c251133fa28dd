import { useTDynamic } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { TabbedSection } from '@orvelle/config/section-tabs.ts';
import { SectionTabs as SharedSectionTabs } from '@orvelle/ui/screens/_shared/section-tabs.tsx';

export function SectionTabs({ section }: { section: TabbedSection }) {
  return <SharedSectionTabs section={section} resolveTitle={useTDynamic()} />;
}
