// Builds each widget as a page in one file. The service gives these to outside assistants.
import { globSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { product } from '@orvelle/config/product.ts';
import tailwindcss from '@tailwindcss/vite';
import { build, type Plugin, type Rolldown } from 'vite';

const root = join(import.meta.dirname, '..');
const source = join(root, 'src/widget-pages');
const widgets = join(root, 'packages/ui/src/components/mcp-widgets');

const POLICY = "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'";

/**
 * The library for hosts brings its validator with messages in fifty languages, of which only the English ones
 * are kept.
 */
const englishValidator: Plugin = {
  name: 'english-validator',
  load: (file) =>
    file.endsWith('/zod/v4/locales/index.js') ? 'export { default as en } from "./en.js";' : null,
};

/** The ids of all widgets. Each one is the name of its folder. */
export const widgetIds = () => globSync('*/*-widget.tsx', { cwd: widgets }).map(dirname).sort();

async function bundled(input: string, plugins: Plugin[]) {
  const { output } = (await build({
    root: source,
    configFile: false,
    logLevel: 'error',
    plugins,
    build: {
      write: false,
      modulePreload: false,
      rolldownOptions: { input, output: { codeSplitting: input.endsWith('.css') } },
    },
  })) as Rolldown.RolldownOutput;
  return output.map((file) => (file.type === 'chunk' ? file.code : String(file.source))).join('');
}

function scriptOf(id: string) {
  const entry = `\0${id}-page`;
  const view = `${id.replace(/(?:^|-)(\w)/g, (_, letter) => letter.toUpperCase())}Widget`;
  const code = `import { mountWidget } from ${JSON.stringify(join(source, 'mount-widget.tsx'))};
    import { ${view} } from ${JSON.stringify(join(widgets, id, `${id}-widget.tsx`))};
    mountWidget(${view});`;
  return bundled(entry, [
    englishValidator,
    {
      name: 'widget-entry',
      resolveId: (wanted) => (wanted === entry ? entry : null),
      load: (wanted) => (wanted === entry ? code : null),
    },
  ]);
}

const pageOf = (style: string, script: string) => `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${POLICY}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="web-origin" content="">
<title>${product.name}</title>
<style>${style}</style>
</head>
<body>
<div id="root"></div>
<script type="module">${script.replace(/<(?=\/script|!--)/gi, '\\x3C')}</script>
</body>
</html>
`;

export async function buildWidgetPages() {
  const folder = join(root, 'dist/widgets');
  mkdirSync(folder, { recursive: true });
  const style = await bundled(join(source, 'styles.css'), tailwindcss());
  await Promise.all(
    widgetIds().map(async (id) =>
      writeFileSync(join(folder, `${id}.html`), pageOf(style, await scriptOf(id))),
    ),
  );
}
