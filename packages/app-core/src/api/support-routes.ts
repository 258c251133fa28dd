export interface SupportRoutes {
  '/support/identity': { get: { answer: { userId: string; identifierHash: string | null } } };
}
