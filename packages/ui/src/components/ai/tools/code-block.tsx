import { type ComponentProps, Fragment, useEffect, useState } from 'react';
import type { ThemedToken } from 'shiki/core';
import { cx } from '../../../lib/cx.ts';
import type { CodeLanguage } from './highlight-code.ts';

/** Colouring more would hold the page up for longer than it helps. */
const MAX_HIGHLIGHTED_CHARS = 32_000;

/** Outside text in a box that scrolls. */
export function Well({ className, ...props }: ComponentProps<'pre'>) {
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
      tabIndex={0}
      {...props}
      className={cx(
        'squircle focus-ring max-h-60 overflow-auto bg-muted px-3 py-2 focus-visible:-outline-offset-3',
        'font-mono text-xs/4.5 whitespace-pre-wrap wrap-anywhere',
        className,
      )}
    />
  );
}

/** Plain until the highlighter has answered, and if it never does. */
export function CodeBlock({ code, language }: { code: string; language: CodeLanguage }) {
  const [coloured, setColoured] = useState<{ code: string; lines: ThemedToken[][] }>();

  useEffect(() => {
    if (code.length > MAX_HIGHLIGHTED_CHARS) return;
    let isWanted = true;
    import('./highlight-code.ts')
      .then(({ highlightCode }) => isWanted && setColoured({ code, lines: highlightCode(code, language) }))
      .catch(() => {});
    return () => {
      isWanted = false;
    };
  }, [code, language]);

  if (coloured?.code !== code) return <Well>{code}</Well>;
  return (
    <Well>
      {coloured.lines.map((line, index) => (
        <Fragment key={index}>
          {index > 0 && '\n'}
          {line.map(({ offset, color, content }) => (
            <span key={offset} style={{ color }}>
              {content}
            </span>
          ))}
        </Fragment>
      ))}
    </Well>
  );
}
