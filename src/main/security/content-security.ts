// The build reads this too, to write each page's policy into its file: so no Electron here.
import { desktopConfig } from '@orvelle/config/desktop.ts';
import { type SupportConfig, supportConfig } from '@orvelle/config/support.ts';
import { crispAddresses, type SupportChatAvailabilityInput } from '@orvelle/config/support-providers.ts';

/** The directives that every page has, in the order in which they are written. */
const BASE_SOURCES = {
  'default-src': ["'self'"],
  'script-src': ["'self'"],
  'style-src': ["'self'", "'unsafe-inline'"],
  'img-src': ["'self'", 'data:', 'https:'],
  'font-src': ["'self'"],
  'connect-src': ["'self'"],
  // A script could save a file, start it as a worker and read the disk through it: on a `file:` page 'self'
  // is the whole disk, and the host does not see what a worker asks for.
  'worker-src': [],
  'object-src': ["'none'"],
  'base-uri': ["'self'"],
  'form-action': ["'self'"],
  'media-src': [],
  'frame-src': [],
  'frame-ancestors': ["'none'"],
};

/**
 * Without a source, these directives say "'none'". Any other one is then left out, and `default-src` holds in
 * its place.
 */
const CLOSED_WHEN_EMPTY: Directive[] = ['worker-src', 'frame-src'];

type Directive = keyof typeof BASE_SOURCES;
type Sources = Partial<Record<Directive, string[]>>;

const DIRECTIVES = Object.keys(BASE_SOURCES) as Directive[];

/** For the development server's start-up code and live reload. Evaluated code stays forbidden even here. */
const DEVELOPMENT_SOURCES: Sources = {
  'script-src': ["'unsafe-inline'"],
  'img-src': ['http://localhost:*', 'http://127.0.0.1:*'],
  'connect-src': ['ws://localhost:*', 'http://localhost:*'],
};

function crispSources(): Sources {
  const { webOrigin, relayOrigin, rescueRelayOrigin, helpCentreOrigin } = crispAddresses;
  return {
    'script-src': [webOrigin],
    'style-src': [webOrigin],
    'font-src': [webOrigin],
    'connect-src': [webOrigin, relayOrigin, rescueRelayOrigin],
    'worker-src': ['blob:', webOrigin],
    'media-src': ["'self'", webOrigin],
    'frame-src': [webOrigin, helpCentreOrigin],
  };
}

function chatwootSources(baseUrl: string): Sources {
  const { origin } = new URL(baseUrl);
  return {
    'script-src': [origin],
    'connect-src': [origin, origin.replace(/^http/, 'ws')],
    'frame-src': [origin],
  };
}

function composeCspPolicy(isDev: boolean, { crisp, chatwoot }: SupportConfig): string {
  const layers: Sources[] = [
    BASE_SOURCES,
    isDev ? DEVELOPMENT_SOURCES : {},
    crisp?.websiteId ? crispSources() : {},
    chatwoot?.websiteToken ? chatwootSources(chatwoot.baseUrl) : {},
  ];
  return DIRECTIVES.flatMap((directive) => {
    const sources = layers.flatMap((layer) => layer[directive] ?? []);
    if (sources.length > 0) return `${directive} ${sources.join(' ')}`;
    return CLOSED_WHEN_EMPTY.includes(directive) ? `${directive} 'none'` : [];
  }).join('; ');
}

/** The interface holds the bridge, so its policy names no outside origin, whatever is configured. */
export const buildCspPolicy = ({ isDev }: { isDev: boolean }) => composeCspPolicy(isDev, {});

export function buildSupportCspPolicy({
  isDev,
  support = supportConfig,
  supportChat = desktopConfig.supportChat !== false,
}: SupportChatAvailabilityInput) {
  return composeCspPolicy(isDev, supportChat ? support : {});
}

/**
 * For a page's own `meta` element, where Chromium ignores this one directive and says so at every load.
 * See https://github.com/whatwg/html/pull/523.
 * @internal The build writes that element.
 */
export const withoutFrameAncestors = (policy: string) => policy.replace(/; frame-ancestors [^;]*/, '');

/**
 * Only a window's own document gets the policy. Under it, the frame of
 * a provider's widget would refuse to load.
 */
export const shouldStampCsp = (resourceType: string) => resourceType === 'mainFrame';
