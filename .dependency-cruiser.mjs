// Which folder may import which. docs/architecture.md gives the same directions in its table of packages.

/** The packages of this repository that each package may import. */
const packages = {
  config: [],
  wealth: [],
  i18n: [],
  utils: ['config'],
  'agent-core-types': [],
  'runner-protocol': ['agent-core-types'],
  ai: ['runner-protocol', 'agent-core-types'],
  'agent-core': ['config', 'utils', 'agent-core-types', 'runner-protocol', 'ai'],
  observability: ['utils'],
  'app-core': [
    'config',
    'wealth',
    'i18n',
    'utils',
    'agent-core-types',
    'runner-protocol',
    'ai',
    'observability',
  ],
};

const names = Object.keys(packages).join('|');
const ours = '^(src|packages|standins)/';
const screenTest = '\\.screen\\.test\\.tsx$';
const basicKit =
  '^packages/ui/src/(components/ui/(button|card|alert|skeleton|spinner)\\.tsx|lib/(cx|styled-props)\\.ts)$';

const forbid = (name, comment, from, to) => ({ name, comment, severity: 'error', from, to });

export default {
  forbidden: [
    ...Object.entries(packages).map(([name, seen]) =>
      forbid(
        `packages-${name}`,
        `packages/${name} sees ${seen.join(', ') || 'no other folder of ours'}.`,
        { path: `^packages/${name}/` },
        { path: ours, pathNot: `^packages/(${[name, ...seen].join('|')})/` },
      ),
    ),
    forbid(
      'packages-ui',
      'The components see every other package and nothing of the application.',
      { path: '^packages/ui/', pathNot: screenTest },
      { path: ours, pathNot: `^packages/(ui|${names})/` },
    ),
    forbid(
      'host',
      'The host draws nothing: it sees the bridge and the packages without React.',
      { path: '^src/main/' },
      { path: ours, pathNot: '^(src/(main|bridge)|packages/(?!ui/|app-core/)[^/]+)/' },
    ),
    forbid(
      'runtime',
      'The runtime is a program of its own: it shares packages with the host, and nothing else.',
      { path: '^src/runtime/' },
      { path: ours, pathNot: '^(src/runtime|packages/(?!ui/|app-core/)[^/]+)/' },
    ),
    forbid(
      'agent-core-needs-node',
      'A page has no files, sockets or processes.',
      { path: '^(src/(renderer|bridge|widget-pages)|packages/ui)/' },
      { path: '^packages/agent-core/' },
    ),
    forbid(
      'no-node-in-a-page',
      "A page can't load Node's modules. They compile there, since Vite's types bring those of Node.",
      { path: '^src/(renderer|widget-pages)/', pathNot: '\\.test\\.tsx?$' },
      { dependencyTypes: ['core'] },
    ),
    forbid(
      'interface',
      'The interface reaches the host only through the bridge, of which it sees the types.',
      { path: '^src/renderer/', pathNot: ['vite\\.config\\.ts$', screenTest] },
      { path: ours, pathNot: '^(src/(renderer|bridge)|packages/[^/]+)/' },
    ),
    forbid(
      'widget-pages',
      'A page for an outside assistant has the packages, and nothing of the application.',
      { path: '^src/widget-pages/' },
      { path: ours, pathNot: '^(src/widget-pages|packages/[^/]+)/' },
    ),
    forbid(
      'outside-host-library',
      "It is large, and the application's own chat has no need of it.",
      { path: '^(src|packages)/', pathNot: '^src/widget-pages/' },
      { path: '(^|/)node_modules/@modelcontextprotocol/ext-apps/' },
    ),
    forbid(
      'bridge',
      'The bridge is a list of calls and carries nothing else.',
      { path: '^src/bridge/' },
      { path: ours, pathNot: '^(src/bridge|packages/(?!ui/|app-core/)[^/]+)/' },
    ),
    forbid(
      'standins',
      'Stand-ins replace outside parts: the application never imports them, nor what runs it over them.',
      { path: '^(src|packages)/', pathNot: screenTest },
      { path: '^(standins|screen-tests)/' },
    ),
    forbid(
      'basic-kit-stands-alone',
      'A widget bundle carries buttons, cards, alerts and skeletons without the rest of the interface.',
      { path: basicKit },
      { path: ours, pathNot: basicKit },
    ),
    forbid(
      'kit',
      'The kit page shows the packages without the application.',
      { path: '^kit/' },
      { path: '^(src|standins)/' },
    ),
    forbid(
      'kit-is-not-shipped',
      'The kit page is for those who work on the components: nothing imports it.',
      { pathNot: '^kit/' },
      { path: '^kit/' },
    ),
    forbid(
      'react-from-app-core-up',
      'What has no look knows no React.',
      { path: '^(src/(main|bridge|runtime)|packages)/', pathNot: '^packages/(app-core|ui)/' },
      { path: '(^|/)node_modules/(react|react-dom)/' },
    ),
    forbid(
      'electron-in-host-and-bridge',
      'Only the host and the preload script know the shell.',
      { path: '^(src|packages)/', pathNot: '^src/(main|bridge)/' },
      { path: '(^|/)node_modules/electron/|^electron$' },
    ),
    forbid(
      'one-formatter',
      'Texts are reached through useTranslations of app-core. Only what makes a translator knows the formatter.',
      {
        pathNot: '/(english-translator|page-translator|intl-provider-wrapper|messages\\.test)\\.tsx?$',
      },
      { path: '(^|/)node_modules/use-intl/' },
    ),
    forbid('no-circle', 'Two files that need each other are one file.', {}, { circular: true }),
    forbid('resolves', 'Every import leads somewhere.', {}, { couldNotResolve: true }),
    forbid(
      'named-in-own-package',
      'The nearest package.json names each library that its code imports.',
      {},
      { dependencyTypes: ['npm-no-pkg', 'npm-unknown'] },
    ),
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    // Only the project's own build. Many libraries have their files in a folder of that name too.
    exclude: { path: '^dist/' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.base.json' },
    enhancedResolveOptions: {
      exportsFields: ['exports'],
      conditionNames: ['import', 'require', 'node', 'default', 'types'],
    },
  },
};
