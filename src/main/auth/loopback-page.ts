import type { OAuthLoopbackCopy } from '../../bridge/payloads/desktop.ts';

export const LOOPBACK_PAGE_CSP = [
  "default-src 'none'",
  "style-src 'unsafe-inline'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

const escapeHtml = (value: string) =>
  value
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#39;');

/** What the browser shows when it has handed a sign-in back: two lines, and nothing that acts. */
export const renderPage = ({ title, description }: OAuthLoopbackCopy) => `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="robots" content="noindex">
<title>${escapeHtml(title)}</title>
<style>
:root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif; }
body { display: grid; place-items: center; min-height: 100vh; margin: 0; }
main { max-width: 26rem; padding: 24px; text-align: center; overflow-wrap: anywhere; }
h1 { margin: 0 0 8px; font-size: 22px; font-weight: 600; letter-spacing: -0.015em; }
p { margin: 0; opacity: 0.65; }
</style>
</head>
<body>
<main>
<h1>${escapeHtml(title)}</h1>
<p>${escapeHtml(description)}</p>
</main>
</body>
</html>
`;
