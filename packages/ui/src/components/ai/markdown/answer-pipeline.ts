// An answer may echo a web page or a tool's result. Nothing in it may make a request by itself: the address could
// carry the books away. The page's policy allows https images, so these steps are the only guard.
import type { Element, Root } from 'hast';
import type { Options as Schema } from 'rehype-sanitize';
import { defaultRehypePlugins, defaultRemarkPlugins, type StreamdownProps } from 'streamdown';

type Steps = NonNullable<StreamdownProps['rehypePlugins']>;
type StepWith<Settings> = [() => undefined, Settings];

const isLocalImageSource = (src: string) => /^(data|blob):/i.test(src.trim());

function imageAsLink(image: Element) {
  const { src, alt } = image.properties;
  const href = typeof src === 'string' ? src : '';
  if (isLocalImageSource(href)) return;
  image.tagName = 'a';
  image.properties = href ? { href, rel: ['noopener', 'noreferrer'] } : {};
  image.children = [{ type: 'text', value: typeof alt === 'string' && alt ? alt : href }];
}

const answerImagesAsLinks = () =>
  function visit(parent: Root | Element) {
    for (const node of parent.children) {
      if (node.type !== 'element') continue;
      if (node.tagName === 'img') imageAsLink(node);
      else visit(node);
    }
  };

const [sanitize, schema] = defaultRehypePlugins.sanitize as StepWith<Schema>;

/** Lets inline images through. Then `source` must go: its `srcset` would load in their place. */
const answerSchema: Schema = {
  ...schema,
  tagNames: schema.tagNames?.filter((name) => name !== 'picture' && name !== 'source'),
  protocols: { ...schema.protocols, src: ['http', 'https', 'data', 'blob'] },
};

export const ANSWER_PIPELINE: Steps = [
  ...Object.values({ ...defaultRehypePlugins, sanitize: [sanitize, answerSchema] as StepWith<Schema> }),
  answerImagesAsLinks,
];

const [gfm] = defaultRemarkPlugins.gfm as StepWith<object>;

/** A lone tilde means "about" here, and must not strike figures through. */
export const ANSWER_SYNTAX: Steps = Object.values({
  ...defaultRemarkPlugins,
  gfm: [gfm, { singleTilde: false }] as StepWith<object>,
});
