import type { Outlines } from './outline.ts';

export interface SupportRoutes {
  '/support/identity': { get: { answer: { userId: string; identifierHash?: string | null } } };
}

export const supportAnswers = { '/support/identity': { userId: 'string' } } satisfies Outlines<SupportRoutes>;
