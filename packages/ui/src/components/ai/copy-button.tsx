import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Check, Copy } from 'lucide-react';
import { useCopyFlash } from '../../hooks/use-copy-flash.ts';
import { cx } from '../../lib/cx.ts';
import { say } from '../../lib/say.ts';
import { Button } from '../ui/button.tsx';

/** Copies a text, and has a screen reader say so. */
function useSpokenCopy() {
  const t = useTranslations('screens.chat');
  const [copied, copy] = useCopyFlash();
  async function copyAndSay(text: string) {
    if (await copy(text)) say(t('copied'));
  }
  return [copied, copyAndSay] as const;
}

/** Shows only while the pointer or the keyboard is in the `hover-actions` element around it. */
export function MessageCopyButton({ text, className }: { text: () => string; className?: string }) {
  const label = useTranslations('screens.chat')('copy');
  const [copied, copy] = useSpokenCopy();
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={label}
      title={label}
      onClick={() => copy(text())}
      className={cx('hover-action size-6 [&_svg]:size-3.5', className)}
    >
      {copied ? <Check /> : <Copy />}
    </Button>
  );
}

export function LinkCopyButton({ target, label }: { target: string; label: string }) {
  const [copied, copy] = useSpokenCopy();
  return (
    <Button variant="secondary" size="sm" onClick={() => copy(target)}>
      {copied ? <Check /> : <Copy />}
      {label}
    </Button>
  );
}
