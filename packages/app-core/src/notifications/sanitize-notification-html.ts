import { sanitizeHtml } from '@orvelle/utils/html-sanitizer.ts';

/** What every surface puts a stored message through before it renders it as markup. */
export const sanitizeNotificationHtml = (message: string) => sanitizeHtml(message);
