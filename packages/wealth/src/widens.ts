import { HOLDINGS_VISIBILITIES, type HoldingsVisibility, visibilityRank } from './vocab/social.ts';
import type { SocialProfile, SocialProfilePatch } from './wire/social.ts';

/** A change removes the age bracket with an empty text. A stored profile without one has null. */
type ProfileChange = Omit<SocialProfilePatch, 'ageBracket'> & { ageBracket?: string | null };

const holdingsRank = (level: HoldingsVisibility) => Math.max(0, HOLDINGS_VISIBILITIES.indexOf(level));

/**
 * Whether the profile would show more than it does at present. Only the person whose profile it is can agree
 * to that.
 */
export function widens(current: SocialProfile, change: ProfileChange): boolean {
  const { visibility, holdingsVisibility } = change;
  return [
    visibility && visibilityRank(visibility) > visibilityRank(current.visibility),
    change.netWorth === 'FIGURE' && !current.showAbsolute,
    change.allocationVisible && !current.allocationVisible,
    change.showCountry && !current.showCountry,
    change.showPhoto && !current.showPhoto,
    change.ageBracket && !current.ageBracket,
    holdingsVisibility && holdingsRank(holdingsVisibility) > holdingsRank(current.holdingsVisibility),
  ].some(Boolean);
}
