/*
 * Builds ESLint's flat configuration as a list of blocks, each applying to the files its patterns
 * match. Every TypeScript and .mjs file gets the general rules, with type information from
 * `projectService`, which checks such as no-floating-promises cannot do without. Sources under
 * src/ add Angular's rules, and the processor hands their inline templates to the HTML block. The
 * last two blocks only relax single rules.
 */
import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';

/**
 * Where several blocks match a file, the last one wins, so the relaxing blocks have to stay at the
 * end. A test under host/ may use both console.log and `!`, while other code under src/ may call
 * only console.error.
 */
export default tseslint.config(
  {
    ignores: [
      'dist/',
      '.angular/',
      '.tivox/',
      'node_modules/',
      'public/',
      'demo/media/',
      'playwright-report/',
      'test-results/',
    ],
  },
  {
    files: ['**/*.ts', '**/*.mjs'],
    extends: [...tseslint.configs.recommended, ...tseslint.configs.stylistic],
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/consistent-type-imports': 'error',
      '@typescript-eslint/consistent-type-definitions': ['error', 'interface'],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      '@typescript-eslint/no-non-null-assertion': 'error',
      '@typescript-eslint/no-unused-expressions': ['error', { allowTaggedTemplates: true }],
      '@typescript-eslint/no-empty-function': 'off',
      'no-console': ['error', { allow: ['error'] }],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      // The kinds of widgets and the shared prefix; attribute directives may also extend a plain element.
      '@angular-eslint/component-selector': [
        'error',
        { type: 'element', prefix: ['app', 'lib'], style: 'kebab-case' },
      ],
      '@angular-eslint/directive-selector': 'off',
      '@angular-eslint/no-output-native': 'off',
      // An import is a type import only where it is no injected class; the compiler tells them apart.
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility],
    rules: { '@angular-eslint/template/elements-content': ['error', { allowList: ['appLabel'] }] },
  },
  { files: ['bench/**', 'host/**', 'demo/**', 'e2e/**', 'scripts/**'], rules: { 'no-console': 'off' } },
  { files: ['**/*.test.ts'], rules: { '@typescript-eslint/no-non-null-assertion': 'off' } },
);
