/** Only such addresses are handed to the system, which would run or open any other. */
export function isHttpUrl(value: unknown): value is string {
  const protocol = typeof value === 'string' && URL.parse(value)?.protocol;
  return protocol === 'http:' || protocol === 'https:';
}
