/** The flags that each shell answers for itself. */
export type NavFeatureFlag =
  | 'multiTenant'
  | 'projects'
  | 'notifications'
  | 'apiKeys'
  | 'credits'
  | 'agents'
  | 'userAutomations'
  | 'ai'
  | 'aiByok'
  | 'aiModels'
  | 'desktopTasks'
  | 'mcpServer'
  | 'emailTracking'
  | 'feedback';

/** What an item of the settings rail and a section's tab have in common. */
export interface NavDestination {
  readonly url: string;
  /** A message key. */
  readonly title: string;
  /** Absent: any path at or below `url` lights it. */
  readonly match?: 'exact';
  /** All of them must be on. */
  readonly requires?: readonly NavFeatureFlag[];
  /** Absent or empty: any role. */
  readonly orgRoles?: readonly ('member' | 'admin' | 'owner')[];
}
