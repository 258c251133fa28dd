import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';

/** 256 random bits, fit for a path or a header. */
export const mintToken = () => randomBytes(32).toString('hex');

const digest = (text: string) => createHash('sha256').update(text).digest();

/** Takes as long for a near miss as for a far one. */
export const isSameSecret = (given: string | undefined, expected: string) =>
  timingSafeEqual(digest(given ?? ''), digest(expected));
