import { Plus } from 'lucide-react';
import { Button } from '../../ui/button.tsx';
import { type ChatSessionLabels, resolveSessionLabels } from '../chat-labels.ts';
import { type SessionActions, SessionList } from './session-list.tsx';

interface ChatHistoryListProps extends SessionActions {
  formatRelative(moment: number): string;
  labels?: ChatSessionLabels;
}

/** The list of conversations beside the chat page. Its host gives it its width. */
export function ChatHistoryList(props: ChatHistoryListProps) {
  const labels = resolveSessionLabels(props.labels);
  return (
    <div className="flex h-full flex-col gap-3 pt-3">
      <Button
        variant="outline"
        size="sm"
        disabled={props.busy}
        onClick={() => props.onNew()}
        className="mx-3"
      >
        <Plus />
        <span className="truncate">{labels.newChat}</span>
      </Button>
      <SessionList {...props} labels={labels} className="min-h-0 flex-1 px-3 pb-3" />
    </div>
  );
}
