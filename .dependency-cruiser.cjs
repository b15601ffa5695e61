// The folders of the program from the ground up: each may import only from those before it.
const PAGES = [
  'core',
  'tv',
  'playlists',
  'navigation',
  'library',
  'widgets',
  'sources',
  'epg',
  'player',
  'portal',
  'xtream',
  'stalker',
  'm3u',
  'settings',
  'downloads',
  'collections',
  'dashboard',
  'workspace',
  'development',
  'shell',
];
/**
 * The same kind of list for the host, from threads at the bottom to desktop at the top. The name
 * epg stands in both lists without a clash, because the base path given to upwards keeps the two
 * folders apart.
 */
const HOST = ['threads', 'net', 'database', 'epg', 'backend', 'desktop'];

/**
 * Makes one rule for each folder but the last, which has nothing above it. With threads, net and
 * database, threads may not import from (net|database) and net may not import from (database).
 * Imports of types and dynamic imports pass.
 */
const upwards = (base, folders) =>
  folders.slice(0, -1).map((folder, at) => ({
    name: `${folder}-stands-above-${folders[at + 1]}`,
    comment: `${base}${folder} may import only from the folders before it; see docs/architecture.md`,
    severity: 'error',
    from: { path: `^${base}${folder}/` },
    to: {
      path: `^${base}(${folders.slice(at + 1).join('|')})/`,
      dependencyTypesNot: ['type-only'],
      dynamic: false,
    },
  }));

// Since tsPreCompilationDeps also reports imports that vanish in compilation, a rule that shall
// let types pass has to say so. The one for common does not, so common may not even import a type
// from elsewhere.
module.exports = {
  forbidden: [
    {
      name: 'no-circle',
      severity: 'error',
      from: {},
      to: { circular: true, viaOnly: { dependencyTypesNot: ['type-only', 'dynamic-import'] } },
    },
    {
      name: 'common-knows-nobody',
      severity: 'error',
      from: { path: '^common/' },
      to: { pathNot: '^(common|node_modules)/' },
    },
    {
      name: 'pages-and-host-meet-in-common',
      severity: 'error',
      from: { path: '^src/' },
      to: { path: '^(host|demo|e2e)/' },
    },
    {
      name: 'host-knows-no-pages',
      severity: 'error',
      from: { path: '^(host|demo)/' },
      to: { path: '^src/' },
    },
    {
      name: 'development-pages-stay-out',
      comment: 'Loaded on demand only, so that the production build can leave them out',
      severity: 'error',
      from: { pathNot: '^src/app/development/' },
      to: { path: '^src/app/development/', dynamic: false },
    },
    ...upwards('src/app/', PAGES),
    ...upwards('host/', HOST),
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '\\.test\\.ts$|^(dist|\\.angular|\\.tivox)/' },
    tsPreCompilationDeps: 'specify',
    tsConfig: { fileName: 'tsconfig.app.json' },
    enhancedResolveOptions: { extensions: ['.ts', '.mjs', '.js'] },
  },
};
