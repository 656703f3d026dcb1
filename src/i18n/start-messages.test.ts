import { existsSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import { LATER_MESSAGES } from "./en/later-messages";

/** Finds imports that the browser follows at the start: no types, and nothing that is loaded on demand. */
const STATIC_IMPORT = /^(?:import|export)(?! type)(?:\s[^;]*?from)? "([^"]+)";/gm;

test("the code that loads at the start names no text that loads later", () => {
  const modules = new Set(["src/main.tsx"]);
  const named = new Set<string>();
  for (const module of modules) {
    const code = readFileSync(module, "utf8");
    for (const [, target = ""] of code.matchAll(STATIC_IMPORT)) {
      const found = resolveImport(module, target);
      if (found) modules.add(found);
    }
    for (const [, text = ""] of code.matchAll(/"([\w.]+)"/g)) {
      if (Object.hasOwn(LATER_MESSAGES, text)) named.add(`${module}: ${text}`);
    }
  }
  expect(modules.size).toBeGreaterThan(1000);
  expect([...named]).toEqual([]);
});

/** The path of the imported module. Undefined for packages, styles and the message catalogue. */
function resolveImport(module: string, target: string): string | undefined {
  if (target.startsWith("@/i18n/")) return undefined;
  const path = target.startsWith(".")
    ? join(dirname(module), target)
    : target.replace(/^@\//, "src/").replace(/^@/, "");
  return [".ts", ".tsx", "/index.ts"].map((ending) => path + ending).find(existsSync);
}
