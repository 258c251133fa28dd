import { PROFILE_NAME_PATTERN, SOCIAL_HANDLE_PATTERN } from '@orvelle/wealth/social-handle.ts';
import type { SocialProfile, SocialProfilePatch } from '@orvelle/wealth/wire/social.ts';
import { expect, it } from 'vitest';
import { cardPath, periodLabel, profileLinkSummary, profileUrl } from './addresses.ts';
import { needsConsent, type ProfileField } from './consent.ts';

const UNLISTED = {
  visibility: 'UNLISTED',
  showAbsolute: false,
  allocationVisible: false,
  holdingsVisibility: 'NAMES',
  ageBracket: null,
  showCountry: false,
  showPhoto: false,
} as SocialProfile;

it.each<SocialProfilePatch>([
  { netWorth: 'FIGURE' },
  { allocationVisible: true },
  { holdingsVisibility: 'NAMES_VALUES' },
  { ageBracket: '18_24' },
  { showCountry: true },
  { showPhoto: true },
])('asks before %o on an open profile, and on a private one only while its level is in doubt', (patch) => {
  const closed: SocialProfile = { ...UNLISTED, visibility: 'PRIVATE' };
  expect(needsConsent(UNLISTED, patch, [])).toBe(true);
  expect(needsConsent(closed, patch, [])).toBe(false);
  expect(needsConsent(closed, patch, ['visibility'])).toBe(true);
});

it.each<[Partial<SocialProfile>, SocialProfilePatch, ProfileField[], boolean]>([
  [{ visibility: 'PRIVATE' }, { visibility: 'UNLISTED' }, [], true],
  [{}, { visibility: 'PUBLIC' }, [], true],
  [{ visibility: 'PUBLIC' }, { visibility: 'UNLISTED' }, [], false],
  [{ visibility: 'PUBLIC' }, { visibility: 'UNLISTED' }, ['visibility'], true],
  [{ visibility: 'PUBLIC' }, { visibility: 'PRIVATE' }, ['visibility'], false],
  [{ holdingsVisibility: 'NAMES_VALUES' }, { holdingsVisibility: 'NAMES' }, [], false],
  [{ holdingsVisibility: 'NAMES_VALUES' }, { holdingsVisibility: 'NAMES' }, ['holdingsVisibility'], true],
  [{ showAbsolute: true }, { netWorth: 'FIGURE' }, ['netWorth'], true],
  [{ showAbsolute: true }, { netWorth: 'BAND' }, ['netWorth', 'visibility'], false],
  [{ ageBracket: '18_24' }, { ageBracket: '25_34' }, [], false],
  [{}, { ageBracket: '' }, ['ageBracket'], false],
  [{ ageBracket: undefined }, { ageBracket: '18_24' }, [], true],
])('from %o to %o with %o in doubt asks: %s', (known, patch, inDoubt, asks) => {
  expect(needsConsent({ ...UNLISTED, ...known }, patch, inDoubt)).toBe(asks);
});

it.each([
  [
    SOCIAL_HANDLE_PATTERN,
    ['abc', 'a--', 'a'.repeat(30)],
    ['ab', 'a'.repeat(31), '-ab', 'Abc', ' abc', 'a_b'],
  ],
  [PROFILE_NAME_PATTERN, ['Al', 'A  b-9', 'a'.repeat(40)], ['A', 'a'.repeat(41), 'Al-', 'A.B', 'Åsa']],
])('tests shapes with %s', (pattern, sound, broken) => {
  expect([...sound, ...broken].filter((text) => pattern.test(text))).toEqual(sound);
});

it('forms addresses and their labels', () => {
  expect(
    profileLinkSummary({ website: 'https://a.example', x: ' sam ', tiktok: ' ', youtube: null }),
  ).toEqual(['x.com/sam', 'a.example']);
  expect(profileUrl('https://web.test', '/evil.example')).toBe('https://web.test/%2Fevil.example');
  expect(cardPath('en', 'sam', { kind: 'MILESTONE', milestone: 'first_100k' }, 7)).toBe(
    '/en/sam/card/milestone:first_100k?v=7',
  );
  expect(['2026-08', '2026'].map((period) => periodLabel(period, 'en'))).toEqual(['August 2026', '2026']);
});
