import { ASK_USER_TOOL } from '@orvelle/ai/suspended-question.ts';
import { APPROVAL_NOT_GIVEN, TOOL_FAILED } from '@orvelle/ai/tool-failure.ts';
import { jsonSchema, type ToolSet, tool, zodSchema } from 'ai';
import { z } from 'zod';
import { listedSchema, type ProductTools, type ToolResult } from '../../tools/product-tools.ts';
import type { Caller } from '../../tools/tool.ts';

export const NEVER_RAN = `${TOOL_FAILED}: The answer ended before this ran.`;

const question = z.object({
  question: z.string().trim().min(1),
  options: z
    .array(z.object({ label: z.string().min(1), description: z.string().optional() }))
    .optional()
    .describe('The likely answers, when they are few. The user may still type another.'),
  selectionMode: z.enum(['single_select', 'multi_select']).optional(),
});

/** A tool without `execute` ends the SDK's loop. That is all it takes to let a run wait for the user. */
const askUser = tool({
  description: 'Asks the user one question and waits for the answer.',
  inputSchema: jsonSchema(listedSchema(question), { validate: zodSchema(question).validate }),
  outputSchema: z.object({ content: z.string() }),
});

/** All tools as a model is told of them. None of them runs. */
export const toolsOffered = ({ list }: ProductTools): ToolSet => ({
  [ASK_USER_TOOL]: askUser,
  ...Object.fromEntries(
    list.map(({ name, description, inputSchema }) => [
      name,
      tool({ description, inputSchema: jsonSchema(inputSchema) }),
    ]),
  ),
});

export interface RanCall {
  toolName: string;
  input: unknown;
  output: ToolResult;
}

interface Use {
  caller: Caller;
  /**
   * Whether every write needs the user's yes. The built-in rules may misread a sentence, so they
   * write nothing unasked.
   */
  holdsEveryWrite: boolean;
  signal: AbortSignal;
  onDidRun(toolCallId: string, call: RanCall): void;
}

/**
 * The product's tools in the SDK's form. They check their own arguments, to refuse them in their own words.
 */
export function chatTools(product: ProductTools, { caller, holdsEveryWrite, signal, onDidRun }: Use) {
  const needsYes = (name: string, input: unknown) =>
    product.isHeld(name, input) || (holdsEveryWrite && product.writes(name, input));

  function resultOf(name: string, input: unknown): ToolResult {
    if (signal.aborted) return NEVER_RAN;
    if (!needsYes(name, input)) return product.run(caller, name, input);
    return product.review(caller, name, input).refusal ?? `${APPROVAL_NOT_GIVEN}: Nobody was asked.`;
  }

  const tools = toolsOffered(product);
  for (const { name } of product.list)
    tools[name] = {
      ...tools[name],
      execute(input: unknown, { toolCallId }: { toolCallId: string }) {
        const output = resultOf(name, input);
        onDidRun(toolCallId, { toolName: name, input, output });
        return output;
      },
    } as ToolSet[string];

  return {
    tools,
    /**
     * A change that would be refused anyway gets no card: its refusal says more than a card without Approve.
     */
    isHeld: (name: string, input: unknown) =>
      needsYes(name, input) && !product.review(caller, name, input).refusal,
  };
}
