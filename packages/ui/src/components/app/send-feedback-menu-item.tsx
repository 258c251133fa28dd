import { config } from '@orvelle/config/app-config.ts';
import { MessageSquareText } from 'lucide-react';
import { DropdownMenuItem } from '../ui/dropdown-menu.tsx';

export function SendFeedbackMenuItem({ label, onSelect }: { label: string; onSelect(): void }) {
  if (!config.feedback.enabled) return null;
  return (
    <DropdownMenuItem onClick={() => onSelect()}>
      <MessageSquareText />
      {label}
    </DropdownMenuItem>
  );
}
