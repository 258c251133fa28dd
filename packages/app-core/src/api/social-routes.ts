import type {
  BoardStanding,
  CohortStanding,
  DisclosureQuery,
  FriendsBoardWindow,
  ShareCardKind,
  SocialFriends,
  SocialInvite,
  SocialProfile,
  SocialProfilePatch,
} from '@orvelle/wealth/wire/social.ts';
import type { Outlines } from './outline.ts';

export interface SocialRoutes {
  '/wealth/social/profile': {
    get: { answer: SocialProfile };
    patch: { json: SocialProfilePatch; answer: SocialProfile };
  };
  /** A newer service may name kinds of rows that this build does not know. */
  '/wealth/social/preview': { get: { query: DisclosureQuery; answer: { rows: string[] } } };
  '/wealth/social/cards': { get: { answer: { cards: ShareCardKind[] } } };
  '/wealth/social/boards': { get: { answer: { boards: BoardStanding[] } } };
  '/wealth/social/cohort': { get: { answer: { standing: CohortStanding | null } } };

  '/wealth/social/friends': { get: { answer: SocialFriends } };
  '/wealth/social/friends/board': { get: { answer: { windows: FriendsBoardWindow[] } } };
  '/wealth/social/friends/request': { post: { json: { handle: string }; answer: unknown } };
  '/wealth/social/friends/:handle': { delete: { answer: unknown } };
  '/wealth/social/friends/:handle/accept': { post: { answer: unknown } };
  '/wealth/social/friends/:handle/block': { post: { answer: unknown } };

  /** The reader's link for inviting friends. The read makes one for a reader who has none. */
  '/wealth/social/invite': { get: { answer: SocialInvite } };
  '/wealth/social/invite/revoke': { post: { answer: SocialInvite } };
}

const INVITE = { path: 'string', expiresAt: 'string' } as const;
const PERSON = { name: 'string', handle: 'string' } as const;

const PROFILE = {
  visibility: 'string',
  netWorth: 'string',
  allocationVisible: 'boolean',
  holdingsVisibility: 'string',
  showCountry: 'boolean',
  handle: 'string',
  profileName: 'string',
  accountName: 'string',
  name: 'string',
  showAbsolute: 'boolean',
  showPhoto: 'boolean',
  'links?': 'object',
  version: 'number',
} as const;

export const socialAnswers = {
  '/wealth/social/profile': PROFILE,
  'PATCH /wealth/social/profile': PROFILE,
  '/wealth/social/preview': { rows: ['string'] },
  '/wealth/social/cards': { cards: ['object'] },
  '/wealth/social/boards': { boards: [{ board: 'string', listed: 'boolean', participants: 'number' }] },
  '/wealth/social/cohort': { 'standing?': { topPercent: 'number', bracket: 'string', country: 'string' } },
  '/wealth/social/friends': { friends: [PERSON], pendingIn: [PERSON], pendingOut: [PERSON] },
  '/wealth/social/friends/board': { windows: [{ window: 'string', rows: ['object'] }] },
  '/wealth/social/invite': INVITE,
  'POST /wealth/social/invite/revoke': INVITE,
} satisfies Outlines<SocialRoutes>;
