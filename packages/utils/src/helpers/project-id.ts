/** A project's id names its data on this device, so nothing else may stand in it. */
export const isValidProjectId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z0-9]{9,64}$/i.test(value);
