// A tool widget runs in whatever engine its host brings, which may lack the younger locale services.

export const hasListFormat = (): boolean => typeof Intl.ListFormat === 'function';

export const hasRelativeTimeFormat = (): boolean => typeof Intl.RelativeTimeFormat === 'function';

/** Asked of the instance: an engine may offer the formatter without this operation. */
export const hasFormatToParts = (format: Intl.NumberFormat): boolean =>
  typeof format.formatToParts === 'function';
