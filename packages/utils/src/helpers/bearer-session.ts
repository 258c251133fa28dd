/**
 * The name of a bearer's session. A bearer is that name, alone or followed by a dot and a signature, which the
 * service renews.
 */
export const sessionNameOf = (bearer: string) => bearer.split('.')[0]!;

export const isSameSession = (one: string | null, other: string | null) =>
  (one && sessionNameOf(one)) === (other && sessionNameOf(other));
