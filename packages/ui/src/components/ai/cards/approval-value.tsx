import { revealHiddenCharacters } from '@orvelle/ai/hidden-characters.ts';
import { cx } from '../../../lib/cx.ts';

const TONES = {
  target: 'font-medium text-foreground',
  before: 'exact rounded-md bg-muted px-1.5 py-0.5 text-muted-foreground line-through',
  after: 'exact rounded-md bg-accent px-1.5 py-0.5 font-medium text-accent-foreground',
  input: 'block bg-muted px-3 py-2 font-mono text-xs/4.5',
};

interface ApprovalValueProps {
  text: string;
  tone?: keyof typeof TONES;
  testId?: string;
}

/** The one way to draw a value under approval: nothing in it is hidden, reordered or cut. */
export function ApprovalValue({ text, tone = 'input', testId }: ApprovalValueProps) {
  return (
    <bdi
      dir="ltr"
      data-testid={testId}
      className={cx('min-w-0 whitespace-pre-wrap wrap-anywhere', TONES[tone])}
    >
      {revealHiddenCharacters(text, { lineBreaks: tone === 'input' ? 'keep' : 'mark' })}
    </bdi>
  );
}
