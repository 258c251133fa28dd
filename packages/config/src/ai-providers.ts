/** The providers a user can store an API key for. */
export const AI_PROVIDERS = [
  'anthropic',
  'openai',
  'google',
  'openrouter',
  'xai',
  'deepseek',
  'minimax',
  'kimi',
  'glm',
  'openai-compatible',
] as const;

export type AiProvider = (typeof AI_PROVIDERS)[number];

export const isAiProvider = (value: unknown): value is AiProvider => AI_PROVIDERS.some((id) => id === value);
