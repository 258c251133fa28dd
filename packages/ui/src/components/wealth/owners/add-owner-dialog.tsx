import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { PartyCreate } from '@orvelle/wealth/wire/owners.ts';
import { useState } from 'react';
import { FormDialog, type OpenState } from '../../ui/form-dialog.tsx';
import { SelectField } from '../../ui/select-field.tsx';
import { TextField } from '../../ui/text-field.tsx';
import { useWealthWrite } from '../writes/use-wealth-write.ts';

const PARTY_KINDS = ['PERSON', 'TRUST', 'ENTITY'] as const;
const LABEL_MAX = 120;
const BLANK_PARTY: PartyCreate = { kind: 'PERSON', label: '' };

/** What was typed outlasts a closing, until it has been added. */
export function AddOwnerDialog({ open, onOpenChange }: OpenState) {
  const t = useTranslations();
  const write = useWealthWrite({ open, onOpenChange, closesInDoubt: true });
  const [party, setParty] = useState(BLANK_PARTY);
  const label = party.label.trim();

  const addOwner = () =>
    write.run(
      {
        entry: party,
        freshKey: true,
        send: (api) => api.wealth.parties.$post({ json: { kind: party.kind, label } }),
        refusal: 'code',
        fallbackKey: 'wealth.members.add_failed',
        success: () => t('wealth.members.added_toast'),
      },
      () => {
        // The next owner may have been typed in meanwhile.
        setParty((typed) => (typed === party ? BLANK_PARTY : typed));
      },
    );

  return (
    <FormDialog
      open={open}
      onOpenChange={onOpenChange}
      keepsDraft
      className="max-w-105"
      title={t('wealth.members.add_heading')}
      cancelLabel={t('common.cancel')}
      submitLabel={t('wealth.members.add')}
      canSubmit={label !== ''}
      isBusy={write.isBusy}
      onSubmit={addOwner}
    >
      <SelectField
        label={t('wealth.members.kind_label')}
        options={PARTY_KINDS.map((value) => ({ value, label: t(`wealth.members.kind.${value}`) }))}
        value={party.kind}
        onChange={(kind) => setParty({ ...party, kind })}
      />
      <TextField
        label={t('wealth.members.label_label')}
        maxLength={LABEL_MAX}
        value={party.label}
        onChange={(label) => setParty({ ...party, label })}
      />
    </FormDialog>
  );
}
