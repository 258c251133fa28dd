import { expect, it } from 'vitest';
import { isProfileLinkValid, normaliseProfileLink, profileLinkUrl } from './profile-links.ts';

it.each([
  ['x', '  ', ''],
  ['x', ' @Nora_L ', 'Nora_L'],
  ['x', 'HTTPS://WWW.Twitter.com/Nora_L/status/1?s=20', 'Nora_L'],
  ['x', 'x.com/nora#top', 'nora'],
  ['instagram', 'instagram.com', ''],
  ['instagram', 'https://instagram.com/nora.l?hl=sv', 'nora.l'],
  ['linkedin', 'https://www.linkedin.com/IN/nora-l/', 'nora-l'],
  ['linkedin', 'linkedin.com/company/acme', 'company'],
  ['youtube', 'youtube.com/@nora', 'nora'],
  ['tiktok', 'https://www.tiktok.com/@nora/video/1', 'nora'],
  ['website', 'nora.example/about', 'https://nora.example/about'],
  ['website', 'http://nora.example', 'http://nora.example'],
] as const)('stores for %s %j as %j', (network, pasted, stored) => {
  expect(normaliseProfileLink(network, pasted)).toBe(stored);
  expect(isProfileLinkValid(network, stored)).toBe(true);
});

it.each([
  ['x', 'https://instagram.com/nora'],
  ['x', 'https://mobile.x.com/nora'],
  ['x', 'x.com.evil.example/nora'],
  ['x', 'a'.repeat(16)],
  ['instagram', 'nöra'],
  ['linkedin', 'nora_l'],
  ['tiktok', 'n'],
  ['youtube', 'nora/../../redirect?q=evil'],
  ['website', 'javascript:alert(1)'],
  ['website', 'file:///etc/passwd'],
  ['website', 'HTTPS://nora.example'],
  ['website', 'nora.example:8080'],
  ['website', 'https://nora.example/a b'],
  ['website', 'https://['],
  ['website', 'https://nora.example/'.padEnd(201, 'a')],
] as const)('neither rescues, accepts nor links for %s %j', (network, value) => {
  expect(normaliseProfileLink(network, value)).toBe(value);
  expect(isProfileLinkValid(network, value)).toBe(false);
  expect(profileLinkUrl(network, value)).toBeNull();
});

const LONGEST = 'https://nora.example/'.padEnd(200, 'a');

it.each([
  ['x', 'nora', 'https://x.com/nora'],
  ['x', '', null],
  ['linkedin', 'nora-l', 'https://linkedin.com/in/nora-l'],
  ['tiktok', 'nora', 'https://tiktok.com/@nora'],
  ['website', LONGEST, LONGEST],
] as const)('links for %s %j to %j', (network, value, address) => {
  expect(profileLinkUrl(network, value)).toBe(address);
});
