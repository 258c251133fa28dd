import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin, type Rolldown } from 'vite';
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

/**
 * What a start needs, in a few files of like size: each file costs a request, and Chromium compiles them side by side.
 * A module goes to the first group that wants it, and takes along what it imports.
 */
const startChunks: Rolldown.CodeSplittingGroup[] = [
  { name: 'react', test: /node_modules.(react|react-dom)[\\/]/ },
  { name: 'controls', test: /node_modules.@base-ui/, tags: ['$initial'] },
  { name: 'libraries', test: /node_modules/, tags: ['$initial'] },
  { name: 'texts', test: /i18n.src.translations/ },
  { name: 'index', tags: ['$initial'] },
  { name: 'dashboard', test: /dashboard-route/ },
  // No part of a start. The chat's first use compiles them beside its views.
  { name: 'html-parser', test: /node_modules.parse5/ },
  { name: 'markdown', test: /node_modules.streamdown/ },
];

/** The mode "support" adds that page, built apart so that it shares no file with the interface. */
export default defineConfig(({ mode }) => ({
  root: import.meta.dirname,
  base: './',
  plugins: [react(), tailwindcss(), securityPolicy, themeBeforePaint],
  build: {
    outDir: '../../dist/renderer',
    emptyOutDir: mode !== 'support',
    target: 'chrome140',
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    rolldownOptions:
      mode === 'support' ? { input: 'support.html' } : { output: { codeSplitting: { groups: startChunks } } },
  },
}));
