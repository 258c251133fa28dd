import { revealHiddenCharacters } from '@orvelle/ai/hidden-characters.ts';
import { fieldsOf, textOf, textsOf } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import { TriangleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { Alert, AlertDescription, AlertTitle } from '../ui/alert.tsx';
import { refusalMessage } from './readers.ts';
import { Muted, WidgetCard } from './widget-card.tsx';
import type { WidgetProps, WidgetTranslate } from './wording.ts';

interface WidgetStateProps extends WidgetProps {
  loading: ReactNode;
  /** Draws the answer, or gives null where it cannot be read. */
  children(data: unknown): ReactNode;
}

export function FailureAlert({
  title,
  text,
  children,
}: {
  title: string;
  text?: string;
  children?: ReactNode;
}) {
  return (
    <Alert variant="destructive">
      <TriangleAlert aria-hidden />
      <AlertTitle className="line-clamp-none">{title}</AlertTitle>
      {text && <AlertDescription className="wrap-anywhere">{text}</AlertDescription>}
      {children}
    </Alert>
  );
}

export function Busy({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div role="status" aria-busy aria-label={label} className="flex flex-col gap-3">
      {children}
    </div>
  );
}

/** Shows a widget's answer, or in its place that it is loading, was cancelled or has failed. */
export function WidgetState({ view: { status, result }, t, loading, children }: WidgetStateProps) {
  if (status === 'connecting' || status === 'waiting')
    return <Busy label={t('common.loading')}>{loading}</Busy>;
  if (status === 'cancelled') return <Muted>{t('common.cancelled')}</Muted>;
  if (status === 'error') return <FailureAlert title={t('common.disconnected')} />;
  if (result?.error !== undefined)
    return <FailureAlert title={t('common.error_title')} text={t('common.error_description')} />;
  return (
    <>
      <KeptPlace>
        {children(result?.data) ?? (
          <WidgetCard>
            <Muted>{t('common.error_description')}</Muted>
          </WidgetCard>
        )}
      </KeptPlace>
      <Whereabouts data={result?.data} t={t} />
    </>
  );
}

/**
 * Names the workspace that an outside assistant has looked in without being told which. Such an answer
 * carries the person's other workspaces, and they may have meant one of those.
 */
function Whereabouts({ data, t }: { data: unknown; t: WidgetTranslate }) {
  const answer = fieldsOf(data);
  const workspace = textOf(fieldsOf(answer.workspace).name);
  const others = textsOf(answer.otherWorkspaces).join(', ');
  if (workspace === null || !others) return null;
  const names = { workspace: revealHiddenCharacters(workspace), others: revealHiddenCharacters(others) };
  return <Muted className="mt-2">{t('common.whereabouts', names)}</Muted>;
}

/** When the control that has the focus goes, the focus moves to what came in its place. */
function KeptPlace({ children }: { children: ReactNode }) {
  const root = useRef<HTMLDivElement>(null);
  const focused = useRef<Element>(null);

  useEffect(() => {
    const observer = new MutationObserver((changes) => {
      const change = changes.find(({ removedNodes }) =>
        [...removedNodes].some((node) => node.contains(focused.current)),
      );
      if (!change || focused.current?.isConnected) return;
      const { target, previousSibling } = change;
      const parent = target instanceof HTMLElement && target.isConnected ? target : root.current;
      const successor =
        previousSibling instanceof Element ? previousSibling.nextElementSibling : parent?.firstElementChild;
      const place = successor instanceof HTMLElement ? successor : parent;
      if (!place) return;
      place.tabIndex = -1;
      place.focus({ preventScroll: true });
    });
    if (root.current) observer.observe(root.current, { childList: true, subtree: true });
    return () => observer.disconnect();
  }, []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears where the focus is
    <div
      ref={root}
      className="[&_[tabindex='-1']:not(button)]:outline-none"
      onFocus={({ target }) => {
        focused.current = target;
      }}
      // This is called only when the focus moves elsewhere. React reports no blur of a control that it
      // removes itself, so `focused` still holds that one. https://github.com/react/react/issues/12363
      onBlur={() => {
        focused.current = null;
      }}
    >
      {children}
    </div>
  );
}

/** A `WidgetState` that shows the service's own sentence when a wealth tool has refused. */
export function WealthState({ refusalTitle, ...props }: WidgetStateProps & { refusalTitle?: string }) {
  const { status, result } = props.view;
  const sentence = status === 'ready' && result?.error && refusalMessage(result.error);
  if (!sentence) return <WidgetState {...props} />;
  return (
    <>
      <FailureAlert title={refusalTitle ?? props.t('common.error_title')} text={sentence} />
      <Whereabouts data={safeJson(result.error)} t={props.t} />
    </>
  );
}
