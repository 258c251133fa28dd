import { sanitizeNotificationHtml } from '@orvelle/app-core/notifications/sanitize-notification-html.ts';
import { RichText } from '../../components/ui/rich-text.tsx';
import { cx } from '../../lib/cx.ts';

const TYPOGRAPHY_CLASS = cx(
  'prose-links space-y-3 [&_:is(h1,h2,h3,h4)]:font-semibold [&_blockquote]:border-l-2 [&_blockquote]:pl-4',
  '[&_:is(ul,ol)]:pl-5 [&_ol]:list-decimal [&_ul]:list-disc',
);

export function RichMessage({ message }: { message: string }) {
  return <RichText html={sanitizeNotificationHtml(message)} className={TYPOGRAPHY_CLASS} />;
}
