import { type Context, useContext } from 'react';

/** A context that has no sound default: without its provider the first render that needs it throws. */
export function useProvided<T>(context: Context<T | null>, complaint: string): T {
  const value = useContext(context);
  if (value === null) throw new Error(complaint);
  return value;
}
