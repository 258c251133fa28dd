import type { ServedTool } from '@orvelle/agent-core/tool-set.ts';
import { z } from 'zod';

/** A tool of the runtime's own. One schema tells the model its input and checks it. */
export function localTool<Input>(
  description: string,
  schema: z.ZodType<Input>,
  run: (input: Input) => unknown,
): ServedTool {
  const { $schema, ...inputSchema } = z.toJSONSchema(schema, { io: 'input' });
  return {
    description,
    inputSchema,
    run(args) {
      const input = schema.safeParse(args);
      if (!input.success) throw new Error(z.prettifyError(input.error));
      return run(input.data);
    },
  };
}
