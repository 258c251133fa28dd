import { Check, Copy } from 'lucide-react';
import { useFlash } from '../../hooks/use-copy-flash.ts';
import { cx } from '../../lib/cx.ts';
import { Button } from './button.tsx';

interface CommandBlockProps {
  value: string;
  /** Writes to the clipboard, and tells the person how that went. */
  onCopy(value: string): unknown;
  copyLabel: string;
  copiedLabel: string;
  /** A prompt sign before each command. It is never copied. */
  prefix?: string;
}

/** A browser may also break a line after a hyphen, and "-- auth" is no option. */
const inWholeWords = (command: string) =>
  command.split(/( )/).map((word, place) =>
    word === ' ' ? (
      word
    ) : (
      <span key={place} className="inline-block">
        {word}
      </span>
    ),
  );

/** A command, an address or a piece of configuration, with a button that copies it. */
export function CommandBlock({ value, onCopy, copyLabel, copiedLabel, prefix }: CommandBlockProps) {
  const [copied, flash] = useFlash();
  const lines = value.split('\n');
  const hasLines = lines.length > 1;
  const sign = prefix && <span className="text-muted-foreground select-none">{prefix}</span>;
  return (
    <div
      data-slot="command-block"
      className={cx(
        'squircle flex min-w-0 gap-2 border bg-muted p-1 pl-3 font-mono text-xs',
        hasLines ? 'items-start' : 'items-center',
      )}
    >
      {hasLines ? (
        <pre className="min-w-0 flex-1 py-1.5 leading-5 wrap-anywhere whitespace-pre-wrap select-text">
          {sign
            ? lines.map((line) => (
                <span key={line} className="flex gap-2">
                  {sign}
                  <span>{inWholeWords(line)}</span>
                </span>
              ))
            : value}
        </pre>
      ) : (
        <>
          {sign}
          <code title={value} className="min-w-0 flex-1 truncate select-text">
            {value}
          </code>
        </>
      )}
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label={copied ? copiedLabel : copyLabel}
        onClick={() => {
          onCopy(value);
          flash();
        }}
      >
        {copied ? <Check className="text-primary" /> : <Copy />}
      </Button>
    </div>
  );
}
