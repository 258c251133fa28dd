import { expect, it } from 'vitest';
import { readTwoFactorEnrollment, totpSecretFromUri } from './two-factor.ts';

const totpURI = 'otpauth://totp/Orvelle?secret=ABC';

it.each([
  [
    { data: { method: 'totp', totpURI } },
    { kind: 'enrolled', enrollment: { totpUri: totpURI, backupCodes: [] } },
  ],
  [{ data: { method: 'otp', totpURI } }, { kind: 'failed', message: null }],
  [{ data: { method: 'totp', totpURI: '' } }, { kind: 'failed', message: null }],
  [{ data: null }, { kind: 'failed', message: null }],
  [{ error: { message: '' } }, { kind: 'failed', message: null }],
  [
    { data: { method: 'totp', totpURI }, error: { message: 'No' } },
    { kind: 'failed', message: 'No' },
  ],
])('reads the enrollment answer %j', (answer, outcome) => {
  expect(readTwoFactorEnrollment(answer)).toEqual(outcome);
});

it.each([
  ['otpauth://totp/x?issuer=y&secret=AB%3D&secret=CD', 'AB%3D'],
  ['otpauth://totp/secret=AB?topsecret=CD', ''],
  ['otpauth://totp/x?secret=&issuer=y', ''],
])('finds in %s the key %j', (totpUri, key) => {
  expect(totpSecretFromUri(totpUri)).toBe(key);
});
