import type { FeedbackItem } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FEEDBACK_STATUSES, type FeedbackStatus } from '@orvelle/config/feedback.ts';
import { type Ref, useId, useRef } from 'react';
import { Field, FieldDescription, FieldLabel } from '../../../components/ui/field.tsx';
import type { OpenState } from '../../../components/ui/form-dialog.tsx';
import { NativeSelect } from '../../../components/ui/native-select.tsx';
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
  // On the select, an arrow key that is meant to scroll would change the status.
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
  const id = useId();
  const status = knownStatus(item.status);

  function choose(value: string) {
    const chosen = knownStatus(value);
    if (chosen && chosen !== status) onStatusChangeAction(item, chosen);
  }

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
      <Field>
        <FieldLabel htmlFor={id}>{t('details.status_label')}</FieldLabel>
        <NativeSelect
          id={id}
          aria-describedby={`${id}-hint`}
          value={status ?? ''}
          disabled={isUpdating}
          onChange={(event) => choose(event.target.value)}
        >
          {!status && <option value="" hidden />}
          {FEEDBACK_STATUSES.map((value) => (
            <option key={value} value={value}>
              {t(`statuses.${value}`)}
            </option>
          ))}
        </NativeSelect>
        <FieldDescription id={`${id}-hint`}>{t('details.spam_hint')}</FieldDescription>
      </Field>
    </>
  );
}

/** A stranger wrote it: text, never markup. */
function SenderText({ label, children }: { label: string; children: string | null }) {
  return (
    <div className="flex flex-col gap-1">
      <h4 className="text-muted-foreground">{label}</h4>
      <p className="wrap-anywhere whitespace-pre-wrap">{children}</p>
    </div>
  );
}
