import type { DecimalString } from '../decimal.ts';
import type { PROFILE_LINK_FIELDS, ProfileLinkId } from '../vocab/profile-links.ts';
import type { AgeBracket, BoardKind, HoldingsVisibility, ProfileVisibility } from '../vocab/social.ts';

export type ProfileLinks = Partial<Record<ProfileLinkId, string | null>>;
export type ProfileLinkField = (typeof PROFILE_LINK_FIELDS)[ProfileLinkId];

/** The choices that decide which facts a profile shows. */
export interface SharingChoices {
  visibility: ProfileVisibility;
  netWorth: 'BAND' | 'FIGURE';
  allocationVisible: boolean;
  holdingsVisibility: HoldingsVisibility;
  showCountry: boolean;
}

export interface SocialProfile extends SharingChoices {
  handle: string;
  /** Empty when the person has chosen none. */
  profileName: string;
  accountName: string;
  /** The name that the profile shows: `profileName`, or else `accountName`. */
  name: string;
  /** Null while the profile shows no picture. */
  image?: string | null;
  showAbsolute: boolean;
  ageBracket?: AgeBracket | null;
  /** The country that the profile would show with `showCountry`. */
  availableCountry?: string | null;
  showPhoto: boolean;
  links?: ProfileLinks;
  /** Seconds since the epoch. Every change gives a new one. */
  version: number;
}

/** An empty text removes a name, a bracket or a link. */
export type SocialProfilePatch = Partial<
  SharingChoices &
    Record<'handle' | 'profileName' | ProfileLinkField, string> & {
      showPhoto: boolean;
      ageBracket: AgeBracket | '';
    }
>;

export type DisclosureIntent = { kind: 'PROFILE' } | { kind: 'BOARD'; board: BoardKind };

/** The choices that the person is about to change. */
export type DisclosureChoices = Partial<SharingChoices>;

export type DisclosureQuery = Omit<DisclosureChoices, 'allocationVisible' | 'showCountry'> & {
  intent: DisclosureIntent['kind'];
  board?: BoardKind;
  allocationVisible?: '0' | '1';
  showCountry?: '0' | '1';
};

export type DisclosureRow =
  | 'NET_WORTH_BAND'
  | 'NET_WORTH_FIGURE'
  | 'ALLOCATION'
  | 'HOLDINGS_NAMES'
  | 'HOLDINGS_VALUES'
  | 'COUNTRY'
  | 'RANK'
  | 'BADGES'
  | 'CARD';

export interface BoardStanding {
  board: BoardKind;
  /** Whether the board has enough people to be open. */
  listed: boolean;
  viewerRank?: number | null;
  participants: number;
}

export interface CohortStanding {
  topPercent: number;
  bracket: AgeBracket;
  country: string;
}

export interface SocialPerson {
  name: string;
  handle: string;
}

export type SocialFriends = Record<'friends' | 'pendingIn' | 'pendingOut', SocialPerson[]>;

export interface RankedFriend extends SocialPerson {
  withheld: false;
  rank: number;
  image?: string | null;
  changePct?: DecimalString | null;
  isViewer: boolean;
}

/**
 * A friend whose profile is private still takes a place on the board, but the row says nothing about them.
 */
type FriendsBoardRow = RankedFriend | { withheld: true };

export interface FriendsBoardWindow {
  /** Such as "DAYS_30". */
  window: string;
  rows: FriendsBoardRow[];
}

export type ShareCardKind =
  | { kind: 'STREAK' }
  | { kind: 'MILESTONE'; milestone: string }
  /** "2026-08" or "2026". */
  | { kind: 'MONTH' | 'YEAR'; period: string };

export interface SocialInvite {
  /** A path on the website, not in this application. */
  path: string;
  expiresAt: string;
}
