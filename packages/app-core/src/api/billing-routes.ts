export interface BillingRoutes {
  /** Its reader checks the body: see `mapBillingStatus`. */
  '/billing/status': { get: { answer: unknown } };
}
