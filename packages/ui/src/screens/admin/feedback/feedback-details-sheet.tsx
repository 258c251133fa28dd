import type { FeedbackItem } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FEEDBACK_STATUSES, type FeedbackStatus } from '@orvelle/config/feedback.ts';
import { type Ref, useRef } from 'react';
import type { OpenState } from '../../../components/ui/form-dialog.tsx';
import { SelectField } from '../../../components/ui/select-field.tsx';
import { LocalDate } from '../../_shared/table/local-date.tsx';
import { DetailsSheet, Fact, Facts } from '../details-sheet.tsx';
import { FeedbackLabel, FeedbackStatusBadge, knownStatus } from './feedback-labels.tsx';

const SENDER_TEXTS = ['details', 'where', 'expected', 'actual'] as const;

interface StatusChange {
  isUpdating: boolean;
  onStatusChangeAction(item: FeedbackItem, status: FeedbackStatus): void;
}

export function FeedbackDetailsSheet(props: OpenState & StatusChange & { item: FeedbackItem | null }) {
  const { open, onOpenChange, item, ...change } = props;
  const t = useTranslations('screens.admin.feedback.details');
  // The heading gets the focus. On the select, an arrow key that is meant to scroll would open its list.
  const heading = useRef<HTMLHeadingElement>(null);
  return (
    <DetailsSheet
      initialFocus={heading}
      open={open}
      onOpenChange={onOpenChange}
      title={t('title')}
      description={t('description')}
    >
      {item && <Details item={item} heading={heading} {...change} />}
    </DetailsSheet>
  );
}

interface DetailsProps extends StatusChange {
  item: FeedbackItem;
  heading: Ref<HTMLHeadingElement>;
}

function Details({ item, heading, isUpdating, onStatusChangeAction }: DetailsProps) {
  const t = useTranslations('screens.admin.feedback');
  const status = knownStatus(item.status);

  return (
    <>
      <div className="flex flex-col gap-4">
        <div className="flex items-center gap-2 text-muted-foreground">
          <FeedbackStatusBadge status={item.status} />
          <FeedbackLabel group="kinds" value={item.kind} />
        </div>
        <h3 ref={heading} tabIndex={-1} className="text-base font-semibold wrap-anywhere outline-none">
          {item.title}
        </h3>
        {SENDER_TEXTS.filter((field) => field === 'details' || item[field]).map((field) => (
          <SenderText key={field} label={t(`details.${field}`)}>
            {item[field]}
          </SenderText>
        ))}
      </div>
      <Facts>
        <Fact label={t('details.sender')}>{item.userEmail || t('details.unknown_sender')}</Fact>
        <Fact label={t('columns.surface')}>
          <FeedbackLabel group="surfaces" value={item.surface} />
        </Fact>
        {item.client && <Fact label={t('details.client')}>{item.client}</Fact>}
        {item.appVersion && <Fact label={t('details.app_version')}>{item.appVersion}</Fact>}
        <Fact label={t('columns.created')}>
          <LocalDate value={item.createdAt} time />
        </Fact>
        <Fact label={t('details.id')}>
          <span className="font-mono text-xs">{item.id}</span>
        </Fact>
      </Facts>
      <SelectField
        label={t('details.status_label')}
        hint={t('details.spam_hint')}
        options={FEEDBACK_STATUSES.map((value) => ({ value, label: t(`statuses.${value}`) }))}
        value={status ?? null}
        disabled={isUpdating}
        onChange={(chosen) => onStatusChangeAction(item, chosen)}
      />
    </>
  );
}

/** A stranger wrote this text, so it is never drawn as markup. */
function SenderText({ label, children }: { label: string; children?: string | null }) {
  return (
    <div className="flex flex-col gap-1">
      <h4 className="text-muted-foreground">{label}</h4>
      <p className="wrap-anywhere whitespace-pre-wrap">{children}</p>
    </div>
  );
}
