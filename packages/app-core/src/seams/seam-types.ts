import type { AriaAttributes, ComponentType, ReactNode } from 'react';
import type { ApiClient } from '../api/api-routes.ts';
import type { OrgRole, UserRole } from '../auth/roles.ts';
import type { ChatController } from '../chat/controller/controller-types.ts';
import type { ModalControls } from '../modals/modal-context.ts';
import type { WorkspaceIdentity } from '../workspace/workspace-key.ts';
import type { AuthSeam } from './auth-seam.ts';
import type { NotificationsSeam } from './notifications-seam.ts';

export interface NavigationSeam {
  usePathname(): string;
  /** `href` may carry a query and a fragment. */
  push(href: string): void;
  useSearchParams(): URLSearchParams;
  /** Whether the host has a screen for this path. */
  canNavigate(href: string): boolean;
}

export interface IdentityUser {
  id: string;
  email: string;
  name: string;
  role?: UserRole;
}

export interface IdentitySeam {
  useUser(): IdentityUser | null;
}

export interface ApiSeam {
  client: ApiClient;
  baseUrl: string;
  /** Stores an image and answers its public address. */
  uploadFile?(upload: { file: Blob; fileName: string; folder: string }): Promise<string>;
  /** An authenticated request to `baseUrl` followed by `path`. */
  fetch?(path: string, init?: RequestInit): Promise<Response>;
  /** Like `fetch`, with a body that arrives as it streams. */
  stream?(path: string, init?: RequestInit): Promise<Response>;
}

export interface SeamLinkProps {
  href: string;
  className?: string;
  children?: ReactNode;
  'aria-current'?: AriaAttributes['aria-current'];
}

export interface LinkSeam {
  Link: ComponentType<SeamLinkProps>;
}

export interface ModalsSeam {
  useModals(): ModalControls;
}

export interface ExternalSeam {
  open(url: string): void;
  /** Opens a listener on this machine for one answer. The browser returns to it after a sign-in. */
  openOAuthLoopback(copy: {
    title: string;
    description: string;
    failure?: string;
  }): Promise<{ port: number; nonce: string }>;
  openInPlace?(url: string): void;
}

export interface FilesSeam {
  /** Answers no files when the user cancels. */
  pick(options: { accept: readonly string[] }): Promise<File[]>;
}

interface HostFeatures {
  /** Whether the host can run the passkey ceremony, given an authentication client that offers it. */
  passkeys: boolean;
  billingPortal: boolean;
  /** Whether the host runs coding-agent CLIs on this machine. */
  localCli: boolean;
  /** Whether the host can draw the captcha challenge. */
  turnstile: boolean;
  /** Whether screens may draw markup from the server. Otherwise they show its text alone. */
  markupSink: boolean;
  /** Whether the sign-in for an integration opens in the same window, and not in the system's browser. */
  oauthInPlace: boolean;
  impersonation?: boolean;
}

export interface HostSeam {
  /** The window chrome shows the page title, so screens leave out their own header. */
  chromeDrawsTitle: boolean;
  useRole(): UserRole | null;
  /** Null in a single-tenant build. */
  useOrgRole(): OrgRole | null;
  webUrl: string;
  features: HostFeatures;
}

export interface ActiveProject {
  id: string;
  name: string;
  setActive(projectId: string): void;
}

export interface ProjectChange {
  kind: 'created' | 'updated' | 'deleted';
  /** Null when the service did not name the project that it made. */
  projectId: string | null;
}

export interface ActiveProjectSeam {
  useActiveProject(): ActiveProject | null;
  /** Called as soon as the service has accepted the write of a project. Its failure changes nothing. */
  afterChange?(change: ProjectChange): Promise<void>;
}

export interface ScreenWorkspace extends WorkspaceIdentity {
  /** Null while the workspace is still settling. */
  key: string | null;
  /** Whether a screen may read and write the data of the workspace now. */
  readable: boolean;
  notice: 'offline' | 'no_project' | null;
}

export interface WorkspaceSeam {
  useWorkspace(): ScreenWorkspace;
}

export interface ChatSeam {
  useAutomationRunChat(): object | null;
  /** It never changes: whatever it shows is selected from it. */
  useController(): ChatController | null;
}

export interface Consent {
  needsBanner: boolean;
  granted: boolean;
  setGranted(granted: boolean): void;
}

export interface ConsentSeam {
  useConsent(): Consent;
}

export type AnalyticsProperties = Record<string, string | number | boolean | undefined>;

export interface AnalyticsSeam extends Partial<ConsentSeam> {
  track(event: string, properties?: AnalyticsProperties): void;
  needsConsentBanner(): boolean;
}

/**
 * All that shared screens know of their host. Members that need live state are hooks, called during the
 * consumer's own render, so a host builds this once and it never changes identity.
 */
export interface AppCoreSeams {
  navigation: NavigationSeam;
  identity: IdentitySeam;
  api: ApiSeam;
  link: LinkSeam;
  modals: ModalsSeam;
  external: ExternalSeam;
  files: FilesSeam;
  host: HostSeam;
  activeProject?: ActiveProjectSeam;
  workspace: WorkspaceSeam;
  chat?: ChatSeam;
  auth: AuthSeam;
  notifications: NotificationsSeam;
  analytics?: AnalyticsSeam;
}
