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
    // the default size of icons and the keys of their unchanging elements, and the reasons for ignored errors.
    replaceCode(/\/zod\/v4\/classic\/schemas\.js$/, /^ *inst\._zod\.processJSONSchema = .*$/gm, ""),
    replaceCode(
      /\/zod\/v4\/classic\/schemas\.js$/,
      /createStandardJSONSchemaMethod\(.*\)|(?<=return )createToJSONSchemaMethod/g,
      "undefined",
    ),
    replaceCode(/\/lucide-react\/dist\/esm\/icons\//, /,\s+key: "\w+"|^ *size: 24,$|^__iconData\.node;$/gm, ""),
    replaceCode(/\/(?:src|shared)\/.*\.tsx?$/, /(?<=\bignored\()"(?:[^"\\]|\\.)*"/g, '""'),
  ],
  resolve: { tsconfigPaths: true },
  build: {
    outDir: "dist/page",
    target: "es2023",
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      output: {
        codeSplitting: {
          // One file for what every start needs, instead of one for each set of screens that share a module. The entry
          // stays apart: its top-level await would block the chunks that import from its file.
          groups: [{ name: "start", tags: ["$initial"], test: (id) => !/\/(index\.html|main\.tsx)$/.test(id) }],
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
