import { Parser } from 'htmlparser2';

const ALLOWED_TAGS = new Set([
  ...['p', 'br', 'ul', 'ol', 'li', 'h1', 'h2', 'h3', 'h4', 'blockquote'],
  ...['strong', 'b', 'em', 'i', 'u', 'a'],
]);
const VOID_TAGS = new Set(['br']);
/** Their content is never prose, so it goes with them. Any other tag leaves its text behind. */
const NON_RENDERABLE_CONTENT_TAGS = new Set(['script', 'style', 'xmp', 'title', 'template']);
/** Tried on the value as written: a leading blank or a scheme spelled in references does not pass. */
const ALLOWED_HREF_SCHEMES = /^(?:https?:|mailto:|$)/i;
const BARE_AMPERSAND = /&(?!(?:[a-z][a-z\d]*|#\d+|#x[\da-f]+);)/gi;
/** The first makes the text safe; the limit only keeps a contrived one from taking long. */
const MAX_PASSES = 8;

/** References stay as they are, or "&amp;" would grow with every pass. */
const escapeText = (value: string) =>
  value.replace(BARE_AMPERSAND, '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

export const escapeAttribute = (value: string) =>
  escapeText(value).replaceAll('"', '&quot;').replaceAll("'", '&#39;');

/** The one policy for stored rich text. What it answers is safe to render, and comes out of it unchanged. */
export function sanitizeHtml(input: string): string {
  // Dropping a tag can bring together two that end each other, such as paragraphs: a further pass settles that.
  let html = input;
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const cleaned = applyPolicy(html);
    if (cleaned === html) break;
    html = cleaned;
  }
  return html;
}

function applyPolicy(input: string): string {
  const output: string[] = [];
  const openTags: string[] = [];
  let suppressionDepth = 0;
  // Of a tag that the input's end cuts off, the parser still reports a closing, and at times a scrap as text.
  let isInsideTag = false;

  new Parser(
    {
      onopentagname() {
        isInsideTag = true;
      },
      onopentag(name, { href }) {
        isInsideTag = false;
        if (NON_RENDERABLE_CONTENT_TAGS.has(name)) suppressionDepth++;
        if (suppressionDepth > 0 || !ALLOWED_TAGS.has(name)) return;
        output.push(openingTag(name, href));
        if (!VOID_TAGS.has(name)) openTags.push(name);
      },
      ontext(text) {
        if (suppressionDepth === 0 && !isInsideTag) output.push(escapeText(text));
      },
      onclosetag(name) {
        if (NON_RENDERABLE_CONTENT_TAGS.has(name)) suppressionDepth = Math.max(0, suppressionDepth - 1);
        else if (suppressionDepth === 0 && openTags.at(-1) === name) output.push(`</${openTags.pop()}>`);
      },
    },
    { decodeEntities: false, recognizeSelfClosing: true },
  ).end(input);

  return output.join('');
}

function openingTag(name: string, href: string | undefined) {
  const keepsHref = name === 'a' && href !== undefined && ALLOWED_HREF_SCHEMES.test(href);
  return keepsHref ? `<a href="${escapeAttribute(href)}">` : `<${name}>`;
}
