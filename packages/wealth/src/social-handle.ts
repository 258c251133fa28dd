// The service checks a patch by the same two rules. Whether a word is taken or reserved only it can say.

/** Tested exactly as typed. */
export const SOCIAL_HANDLE_PATTERN = /^[a-z0-9][a-z0-9-]{2,29}$/;

/** Tested after trimming. The empty name means none, and is not tested. */
export const PROFILE_NAME_PATTERN = /^[A-Za-z0-9][A-Za-z0-9 -]{0,38}[A-Za-z0-9]$/;
