import { aiTasks, targetsDesktop } from './ai-tasks.ts';
import { config } from './app-config.ts';
import type { NavFeatureFlag } from './nav-destination.ts';
import { pricingConfig } from './pricing.ts';

/** Whether AI may be shown outside the desktop. The desktop's own AI surfaces do not ask this. */
const isWebAiEnabled = () => config.ai.enabled && config.ai.webUi !== false;

const flags: Record<NavFeatureFlag, () => boolean> = {
  multiTenant: () => config.tenancy.multiTenant,
  projects: () => config.projects.enabled,
  notifications: () => config.notifications.enabled,
  apiKeys: () => config.apiKeys.enabled,
  credits: () => config.payment.enabled && pricingConfig.credits.enabled,
  agents: () => config.desktop.agents.enabled,
  userAutomations: () => config.desktop.agents.userAutomations !== false,
  ai: isWebAiEnabled,
  aiByok: () => isWebAiEnabled() && config.ai.byok,
  aiModels: () => isWebAiEnabled() && (config.ai.byok || config.ai.builtin),
  desktopTasks: () => config.desktop.agents.enabled && aiTasks.some(targetsDesktop),
  mcpServer: () => config.mcpServer.enabled,
  emailTracking: () => config.email.tracking.enabled,
  feedback: () => config.feedback.enabled,
};

const isKnownFlag = (flag: string): flag is NavFeatureFlag => Object.hasOwn(flags, flag);

/** Whether this build ships the feature behind a navigation flag. An unknown flag hides nothing. */
export const isSidebarFeatureEnabled = (flag: string) => !isKnownFlag(flag) || flags[flag]();
