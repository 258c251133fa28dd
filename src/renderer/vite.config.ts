import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import {
  buildCspPolicy,
  buildSupportCspPolicy,
  withoutFrameAncestors,
} from '../main/security/content-security.ts';

const policyOf = (page: string) =>
  (page === '/support.html' ? buildSupportCspPolicy : buildCspPolicy)({ isDev: false });

/** A page is loaded from its file, which carries no headers, so its policy stands in the page itself. */
const securityPolicy: Plugin = {
  name: 'security-policy',
  apply: 'build',
  transformIndexHtml: (_html, { path }) => [
    {
      tag: 'meta',
      attrs: { 'http-equiv': 'Content-Security-Policy', content: withoutFrameAncestors(policyOf(path)) },
      injectTo: 'head-prepend',
    },
  ],
};

/** Nothing is painted before the script has run, so that the first picture is already in the right theme. */
const themeBeforePaint: Plugin = {
  name: 'theme-before-paint',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html) => html.replace('<script type="module"', '<script blocking="render" type="module"'),
  },
};

export default defineConfig({
  root: import.meta.dirname,
  base: './',
  plugins: [react(), tailwindcss(), securityPolicy, themeBeforePaint],
  build: {
    outDir: '../../dist/renderer',
    emptyOutDir: true,
    target: 'chrome140',
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    rolldownOptions: { input: { index: 'index.html', support: 'support.html' } },
  },
});
