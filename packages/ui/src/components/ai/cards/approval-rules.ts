import type { ToolApprovalPreview } from '@orvelle/ai/tool-approval.ts';
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';

/** Whether the rows leave nothing of the exact input unsaid, so that it may start folded. */
export function inputShownByRows({ input, items }: Pick<ToolApprovalPreview, 'input' | 'items'>): boolean {
  const fields = safeJson(input);
  if (!isRecord(fields) || items.length === 0) return false;
  const shown = new Set(items.flatMap(({ target, after }) => [target?.id, after]));
  return Object.values(fields).every((value) => typeof value !== 'object' && shown.has(String(value)));
}

/** A code that this build does not know reads as a refusal. */
export function problemKey(problem: string): KeyIn<'approval_card'> {
  if (problem === 'unreadable' || problem === 'too_large') return problem;
  return problem === 'duplicate_target' ? 'duplicate' : 'refused';
}
