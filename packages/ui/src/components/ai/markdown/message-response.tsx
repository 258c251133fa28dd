import { isHttpUrl } from '@orvelle/utils/http-url.ts';
import { type ComponentProps, memo, useRef } from 'react';
import { type Components, type ExtraProps, Streamdown } from 'streamdown';
import { cx } from '../../../lib/cx.ts';
import { MessageCopyButton } from '../copy-button.tsx';
import { ANSWER_PIPELINE, ANSWER_SYNTAX } from './answer-pipeline.ts';
import { AnswerTable } from './answer-table.tsx';

/** These tags are drawn without the renderer's own classes. The class `answer-prose` styles them. */
const BARE_TAGS =
  'blockquote code h1 h2 h3 h4 h5 h6 hr img li ol p strong sub sup tbody td th thead tr ul'.split(' ');

/** Matches "bank.example/login" or "www.bank.example", which a link would take for a path within the page. */
const BARE_HOST = /^(?:www\.|[a-z\d-]+(?:\.[a-z\d-]+)+\/)/i;

/** The web address of a link. Null for anything else: a path, a place in the page, a mail address. */
function webAddress(href = '') {
  const address = BARE_HOST.test(href) ? `https://${href}` : href;
  return isHttpUrl(address) ? address : null;
}

/** A link has no target and can't be dragged, so that it opens only once the reader has confirmed it. */
function AnswerLink({ href, children }: ComponentProps<'a'> & ExtraProps) {
  const address = webAddress(href);
  if (!address) return <span>{children}</span>;
  return (
    <a href={address} rel="noopener noreferrer" draggable={false}>
      {children}
    </a>
  );
}

function AnswerCode({ children }: ComponentProps<'pre'> & ExtraProps) {
  const code = useRef<HTMLPreElement>(null);
  return (
    <div className="hover-actions relative">
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it */}
      <pre ref={code} tabIndex={0} className="squircle focus-ring">
        {children}
      </pre>
      <MessageCopyButton
        text={() => code.current?.textContent ?? ''}
        className="absolute top-1.5 right-1.5 bg-muted"
      />
    </div>
  );
}

const COMPONENTS = {
  ...Object.fromEntries(BARE_TAGS.map((tag) => [tag, tag])),
  a: AnswerLink,
  pre: AnswerCode,
  table: AnswerTable,
} as Components;

const NO_LINK_PROMPT = { enabled: false };

interface MessageResponseProps {
  children: string;
  /** Set while the text is still arriving. An open mark in it, such as "**", is then closed for it. */
  isStreaming?: boolean;
  /** Replaces the components of single tags. The steps that make an answer safe run in any case. */
  components?: Components;
  className?: string;
}

/** Draws what a model has written: an answer or its reasoning. */
export const MessageResponse = memo(
  ({ children, isStreaming = false, components, className }: MessageResponseProps) => (
    <Streamdown
      parseIncompleteMarkdown={isStreaming}
      remarkPlugins={ANSWER_SYNTAX}
      rehypePlugins={ANSWER_PIPELINE}
      components={components ? { ...COMPONENTS, ...components } : COMPONENTS}
      linkSafety={NO_LINK_PROMPT}
      dir="auto"
      className={cx('answer-prose flex flex-col gap-3 space-y-0', className)}
    >
      {children}
    </Streamdown>
  ),
);
