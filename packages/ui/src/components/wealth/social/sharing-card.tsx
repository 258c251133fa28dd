import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import { AGE_BRACKETS, HOLDINGS_VISIBILITIES } from '@orvelle/wealth/vocab/social.ts';
import type { ReactNode } from 'react';
import { TitledCard } from '../frame/titled-card.tsx';
import { ChoiceGroup, SwitchLine } from './choice-rows.tsx';
import type { Sharing } from './use-sharing.ts';

/** Which figures the page shows. Children end the card. */
export function SharingCard({ sharing, children }: { sharing: Sharing; children: ReactNode }) {
  const { profile, isSaving, chosen, change } = sharing;
  const t = useTranslations();
  return (
    <TitledCard title={t('wealth.social.profile.what_people_see')} className="gap-0">
      <div className="divide-y *:py-4">
        <ChoiceGroup
          label={t('wealth.social.profile.net_worth_label')}
          hint={t('wealth.social.profile.net_worth_hint')}
          value={chosen('netWorth', profile.netWorth)}
          options={(['BAND', 'FIGURE'] as const).map((value) => ({
            value,
            label: t(`wealth.social.profile.net_worth_${lowerCase(value)}`),
          }))}
          disabled={isSaving}
          onChange={(netWorth) => change({ netWorth })}
        />
        <ChoiceGroup
          label={t('wealth.social.profile.allocation_label')}
          value={chosen('allocationVisible', profile.allocationVisible ? 'on' : 'off')}
          options={(['off', 'on'] as const).map((value) => ({
            value,
            label: t(`wealth.social.profile.allocation_${value}`),
          }))}
          disabled={isSaving}
          onChange={(value) => change({ allocationVisible: value === 'on' })}
        />
        <ChoiceGroup
          label={t('wealth.social.profile.holdings_label')}
          hint={t('wealth.social.profile.holdings_hint')}
          value={chosen('holdingsVisibility', profile.holdingsVisibility)}
          options={HOLDINGS_VISIBILITIES.map((value) => ({
            value,
            label: t(`wealth.social.profile.holdings_${lowerCase(value)}`),
          }))}
          disabled={isSaving}
          onChange={(holdingsVisibility) => change({ holdingsVisibility })}
        />
        <ChoiceGroup
          label={t('wealth.social.profile.age_bracket_label')}
          hint={t('wealth.social.profile.age_bracket_hint')}
          value={chosen('ageBracket', profile.ageBracket ?? '')}
          options={(['', ...AGE_BRACKETS] as const).map((value) => ({
            value,
            label: t(`wealth.social.profile.age_bracket.${lowerCase(value || 'OFF')}`),
          }))}
          disabled={isSaving}
          onChange={(ageBracket) => change({ ageBracket })}
        />
        <SwitchLine
          label={t('wealth.social.profile.country_switch')}
          checked={sharing.isOn('showCountry')}
          // Without a country to show, the switch can still be turned off.
          disabled={isSaving || (!profile.availableCountry && !sharing.isOn('showCountry'))}
          onChange={(showCountry) => change({ showCountry })}
        />
      </div>
      <div className="flex flex-wrap gap-2 border-t pt-5">{children}</div>
    </TitledCard>
  );
}
