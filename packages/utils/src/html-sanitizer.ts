import { Parser } from 'htmlparser2';

const ALLOWED_TAGS = new Set('p br strong b em i u ul ol li h1 h2 h3 h4 blockquote a'.split(' '));
const VOID_TAGS = new Set(['br']);
/** Their content is never prose, so it goes with them. Any other tag leaves its text behind. */
const NON_RENDERABLE_CONTENT_TAGS = new Set(['script', 'style', 'xmp', 'title', 'template']);
/** Tried on the value as written: a leading blank or a scheme spelled in references does not pass. */
const ALLOWED_HREF_SCHEMES = /^(?:https?:|mailto:|$)/i;
const BARE_AMPERSAND = /&(?!(?:[a-z][a-z\d]*|#\d+|#x[\da-f]+);)/gi;

/** References stay as they are, which is why a second pass changes nothing. */
export const escapeText = (value: string) =>
  value.replace(BARE_AMPERSAND, '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

export const escapeAttribute = (value: string) =>
  escapeText(value).replaceAll('"', '&quot;').replaceAll("'", '&#39;');

/** The one policy for stored rich text: what it answers is safe to render as markup. */
export function sanitizeHtml(input: string): string {
  const output: string[] = [];
  let suppressionDepth = 0;
  const write = (piece: string) => {
    if (suppressionDepth === 0) output.push(piece);
  };

  new Parser(
    {
      onopentag(name, { href }) {
        if (NON_RENDERABLE_CONTENT_TAGS.has(name)) suppressionDepth++;
        else if (ALLOWED_TAGS.has(name)) write(openingTag(name, href));
      },
      ontext: (text) => write(escapeText(text)),
      onclosetag(name) {
        if (NON_RENDERABLE_CONTENT_TAGS.has(name)) suppressionDepth = Math.max(0, suppressionDepth - 1);
        else if (ALLOWED_TAGS.has(name) && !VOID_TAGS.has(name)) write(`</${name}>`);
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
