import type { ToolApprovalPreview } from '@orvelle/ai/tool-approval.ts';
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';

function fieldsOf(input: string): unknown[] | null {
  try {
    const value: unknown = JSON.parse(input);
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? Object.values(value) : null;
  } catch {
    return null;
  }
}

/** Whether the rows leave nothing of the exact input unsaid, so that it may start folded. */
export function inputShownByRows({ input, items }: Pick<ToolApprovalPreview, 'input' | 'items'>): boolean {
  const fields = fieldsOf(input);
  if (!fields || items.length === 0) return false;
  const shown = new Set(items.flatMap(({ target, after }) => [target?.id, after]));
  return fields.every((value) => typeof value !== 'object' && shown.has(String(value)));
}

/** A code that this build does not know reads as a refusal. */
export function problemKey(problem: string): KeyIn<'approval_card'> {
  if (problem === 'unreadable' || problem === 'too_large') return problem;
  return problem === 'duplicate_target' ? 'duplicate' : 'refused';
}
