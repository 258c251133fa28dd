import type { AccountRoutes } from './account-routes.ts';
import type { AdminRoutes } from './admin-routes.ts';
import type { AiRoutes } from './ai-routes.ts';
import type { ApiKeyRoutes } from './api-key-routes.ts';
import type { BankRoutes } from './bank-routes.ts';
import type { BillingRoutes } from './billing-routes.ts';
import type { FeedbackRoutes } from './feedback-routes.ts';
import type { IntegrationRoutes } from './integration-routes.ts';
import type { NotificationRoutes } from './notification-routes.ts';
import type { OnboardingRoutes } from './onboarding-routes.ts';
import type { ProjectRoutes } from './project-routes.ts';
import type { RouteTree } from './route-tree.ts';
import type { SocialRoutes } from './social-routes.ts';
import type { SpendingRoutes } from './spending-routes.ts';
import type { SupportRoutes } from './support-routes.ts';
import type { WealthRoutes } from './wealth-routes.ts';
import type { WidgetRoutes } from './widget-routes.ts';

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
