import { useTDynamic } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FEEDBACK_KINDS, FEEDBACK_STATUSES, FEEDBACK_SURFACES } from '@orvelle/config/feedback.ts';
import { Badge } from '../../../components/ui/badge.tsx';

const VOCABULARIES = { kinds: FEEDBACK_KINDS, statuses: FEEDBACK_STATUSES, surfaces: FEEDBACK_SURFACES };

const STATUS_BADGE = { new: 'default', triaged: 'secondary', done: 'outline', spam: 'destructive' } as const;

export const knownStatus = (value?: string) => FEEDBACK_STATUSES.find((status) => status === value);

/** A value that this build does not know is shown as it came. */
export function FeedbackLabel({ group, value }: { group: keyof typeof VOCABULARIES; value: string }) {
  const tDynamic = useTDynamic();
  const isKnown = VOCABULARIES[group].some((known) => known === value);
  return isKnown ? tDynamic(`screens.admin.feedback.${group}.${value}`) : value;
}

export function FeedbackStatusBadge({ status }: { status: string }) {
  const known = knownStatus(status);
  return (
    <Badge variant={known ? STATUS_BADGE[known] : 'outline'}>
      <FeedbackLabel group="statuses" value={status} />
    </Badge>
  );
}
