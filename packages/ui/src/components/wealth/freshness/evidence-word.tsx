import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { evidenceLabelKey } from '@orvelle/app-core/wealth/presentation.ts';
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import { EVIDENCE_KINDS, type EvidenceKind } from '@orvelle/wealth/vocab/record.ts';
import { Popover, PopoverContent, PopoverTrigger } from '../../ui/popover.tsx';

interface EvidenceWordProps {
  evidence: EvidenceKind;
  /** The ids of what names the value, where several on the page may have come from the same place. */
  describedBy?: string;
}

/** Names where a value came from, unless the reader typed it in themselves. */
export function EvidenceWord({ evidence, describedBy }: EvidenceWordProps) {
  const t = useTranslations();
  if (evidence === 'STATED') return null;
  const word = t(evidenceLabelKey(evidence));
  return (
    <Popover>
      <PopoverTrigger
        aria-describedby={describedBy}
        className="cursor-pointer rounded-sm text-sm font-normal text-muted-foreground decoration-dotted underline-offset-4 hover:underline popup-open:underline"
      >
        {word}
      </PopoverTrigger>
      <PopoverContent aria-label={word} align="start">
        <ul className="flex flex-col gap-1.5">
          {EVIDENCE_KINDS.map((kind) => (
            <li
              key={kind}
              aria-current={kind === evidence || undefined}
              className={kind === evidence ? 'font-medium' : 'text-muted-foreground'}
            >
              {t(`wealth.evidence.explain.${lowerCase(kind)}`)}
            </li>
          ))}
        </ul>
      </PopoverContent>
    </Popover>
  );
}
