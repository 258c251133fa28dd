/** A bearer is its session's name, alone or with a dot and a signature that the service renews. */
export const isSameSession = (one: string | null, other: string | null) =>
  one?.split('.')[0] === other?.split('.')[0];
