import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Brain, ChevronDown } from 'lucide-react';
import { memo } from 'react';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../../ui/collapsible.tsx';
import { MessageResponse } from '../markdown/message-response.tsx';
import { useRunTimer } from './run-clock.tsx';

/** Only the reader opens it. One that never streamed while it was shown has no duration to tell. */
export const Reasoning = memo(({ text, isStreaming }: { text: string; isStreaming: boolean }) => {
  const t = useTranslations('screens.chat.reasoning');
  const { completedMs } = useRunTimer(isStreaming);
  const settled =
    completedMs === null
      ? t('thoughts')
      : t('thought_for', { seconds: Math.max(1, Math.ceil(completedMs / 1000)) });

  return (
    <Collapsible className="text-sm text-muted-foreground">
      <CollapsibleTrigger className="group/reasoning icons flex w-full items-center gap-2.5 rounded-sm hover:text-foreground">
        <Brain aria-hidden />
        {isStreaming ? <span className="shimmer">{t('thinking')}</span> : settled}
        <ChevronDown
          aria-hidden
          className="-ml-1 transition-transform duration-150 group-data-panel-open/reasoning:rotate-180"
        />
      </CollapsibleTrigger>
      <CollapsibleContent className="duration-150">
        <div className="pt-2 pl-2">
          <MessageResponse isStreaming={isStreaming} className="border-l pl-4">
            {text}
          </MessageResponse>
        </div>
      </CollapsibleContent>
    </Collapsible>
  );
});
