import { type AccountRoutes, accountAnswers } from './account-routes.ts';
import { type AdminRoutes, adminAnswers } from './admin-routes.ts';
import { type AiRoutes, aiAnswers } from './ai-routes.ts';
import { type ApiKeyRoutes, apiKeyAnswers } from './api-key-routes.ts';
import { type BankRoutes, bankAnswers } from './bank-routes.ts';
import { type BillingRoutes, billingAnswers } from './billing-routes.ts';
import type { FeedbackRoutes } from './feedback-routes.ts';
import { type IntegrationRoutes, integrationAnswers } from './integration-routes.ts';
import { type NotificationRoutes, notificationAnswers } from './notification-routes.ts';
import { type OnboardingRoutes, onboardingAnswers } from './onboarding-routes.ts';
import type { Outlines } from './outline.ts';
import { type ProjectRoutes, projectAnswers } from './project-routes.ts';
import type { RouteTree } from './route-tree.ts';
import { type SocialRoutes, socialAnswers } from './social-routes.ts';
import { type SpendingRoutes, spendingAnswers } from './spending-routes.ts';
import { type SupportRoutes, supportAnswers } from './support-routes.ts';
import { type WealthRoutes, wealthAnswers } from './wealth-routes.ts';
import { type WidgetRoutes, widgetAnswers } from './widget-routes.ts';

/** Every route that the interface calls. Each subject declares its own table and joins it here. */
export type ApiRoutes = AccountRoutes &
  AdminRoutes &
  AiRoutes &
  ApiKeyRoutes &
  BankRoutes &
  BillingRoutes &
  FeedbackRoutes &
  IntegrationRoutes &
  NotificationRoutes &
  OnboardingRoutes &
  ProjectRoutes &
  SocialRoutes &
  SpendingRoutes &
  SupportRoutes &
  WealthRoutes &
  WidgetRoutes;

export type ApiClient = RouteTree<ApiRoutes>;

export const apiAnswers = {
  ...accountAnswers,
  ...adminAnswers,
  ...aiAnswers,
  ...apiKeyAnswers,
  ...bankAnswers,
  ...billingAnswers,
  ...integrationAnswers,
  ...notificationAnswers,
  ...onboardingAnswers,
  ...projectAnswers,
  ...socialAnswers,
  ...spendingAnswers,
  ...supportAnswers,
  ...wealthAnswers,
  ...widgetAnswers,
} satisfies Outlines<ApiRoutes>;
