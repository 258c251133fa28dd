import { expect, it } from 'vitest';
import { passwordChangeError } from './password-change.ts';

const TWELVE = 'twelve chars';
const SPACES = ' '.repeat(12);

it.each([
  ['', '', '', 'current_required'],
  ['old', '', 'other', 'new_required'],
  ['old', 'eleven long', 'other', 'too_short'],
  [TWELVE, TWELVE, `${TWELVE} `, 'mismatch'],
  [TWELVE, TWELVE, TWELVE, 'same_password'],
  [' ', SPACES, SPACES, null],
])(
  'from %j to %j, confirmed as %j, breaks %s first',
  (currentPassword, newPassword, confirmPassword, rule) => {
    const values = { currentPassword, newPassword, confirmPassword, revokeOtherSessions: false };
    expect(passwordChangeError(values)).toBe(rule);
  },
);
