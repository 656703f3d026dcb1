/// <reference types="vitest/config" />
import { join } from "node:path";
import tailwind from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";

/** Unit tests sit beside their module. Each end-to-end test file in `e2e/` starts its own app and browser. */
export default defineConfig({
  plugins: [
    react(),
    tailwind(),
    // What the page never uses, but the bundler cannot recognise as unused: the conversion of schemas to JSON Schema,
    // compiled schemas, the deprecated text formats such as `z.string().url()` (use `z.url()`), the default size and
    // the old names of icons and the keys of their unchanging elements, and the reasons for ignored errors.
    replaceCode(/\/zod\/v4\/classic\/schemas\.js$/, /^ *inst\._zod\.processJSONSchema = .*$/gm, ""),
    replaceCode(
      /\/zod\/v4\/classic\/schemas\.js$/,
      /createStandardJSONSchemaMethod\(.*\)|(?<=return )createToJSONSchemaMethod/g,
      "undefined",
    ),
    replaceCode(/\/zod\/v4\/classic\/schemas\.js$/, /(?<=core\.\$ZodObject)JIT(?=\.init)/, ""),
    replaceCode(
      /\/zod\/v4\/classic\/schemas\.js$/,
      /^ *\w+\(params\) \{\s+return this\.check\(core\._\w+\(Zod\w+, params\)\);\s+\},$/gm,
      "",
    ),
    replaceCode(
      /\/lucide-react\/dist\/esm\/icons\//,
      /,\s+key: "\w+"|^ *size: 24,$|^ *aliases: .*$|^__iconData\.node;$/gm,
      "",
    ),
    replaceCode(/\/(?:src|shared)\/.*\.tsx?$/, /(?<=\bignored\()"(?:[^"\\]|\\.)*"/g, '""'),
  ],
  resolve: { tsconfigPaths: true },
  build: {
    outDir: "dist/page",
    target: "es2023",
    chunkSizeWarningLimit: 2000,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        codeSplitting: {
          // A few files for what every start needs, which the browser compiles at the same time, instead of one for
          // each set of screens that share a module. Each file imports only from those before it. The entry stays
          // apart: its top-level await would block the chunks that import from its file.
          groups: [
            { name: "libraries", tags: ["$initial"], test: /\/node_modules\/(?!.*\/icons\/)/ },
            { name: "base", tags: ["$initial"], test: /\/(?:shared|src\/(?:i18n|lib))\// },
            { name: "backend", tags: ["$initial"], test: /\/src\/orvane\// },
            { name: "start", tags: ["$initial"], test: (id) => !/\/(index\.html|main\.tsx)$/.test(id) },
            // One file for the icons that several later screens share, instead of one for each icon.
            { name: "icons", test: /\/lucide-react\/dist\/esm\/icons\//, minShareCount: 2 },
          ],
        },
      },
    },
  },
  test: {
    reporters: ["./scripts/test-reporter.ts"],
    // With `--changed`, a change of these files runs all tests.
    forceRerunTriggers: ["**/package-lock.json", "**/vite.config.ts"],
    // All limits are generous, for busy machines: a poll returns as soon as it passes, so only a failing test waits.
    expect: { poll: { timeout: 50_000 } },
    setupFiles: ["scripts/test-setup.ts"],
    projects: [
      {
        extends: true,
        test: {
          name: "unit",
          testTimeout: 60_000,
          hookTimeout: 60_000,
          alias: { "@/i18n/en/start-messages": join(import.meta.dirname, "scripts/test-messages.ts") },
          include: ["{src,shared,shell,platform,worker,code-app,scripts}/**/*.test.{ts,tsx}"],
        },
      },
      {
        extends: true,
        test: {
          name: "e2e",
          include: ["e2e/**/*.test.ts"],
          setupFiles: ["e2e/print-pages.ts"],
          testTimeout: 300_000,
          hookTimeout: 300_000,
        },
      },
    ],
  },
});

/** Replaces code in the built files whose path matches. */
function replaceCode(path: RegExp, code: RegExp, replacement: string): Plugin {
  return {
    name: `replace-code ${code}`,
    apply: "build",
    transform: { filter: { id: path }, handler: (source) => ({ code: source.replace(code, replacement), map: null }) },
  };
}
