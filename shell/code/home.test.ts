import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { markCodeHome, switchCodeHome } from "./home";

const data = mkdtempSync(join(tmpdir(), "code-home-"));
afterAll(() => rmSync(data, { recursive: true }));

test("each account finds its own projects, also those from before homes had owners and after a crash", async () => {
  const home = join(data, "code");
  const state = join(home, "state.json");
  const read = () => (existsSync(state) ? readFileSync(state, "utf8") : undefined);
  mkdirSync(home);
  writeFileSync(state, "Ann's");

  await switchCodeHome(home, "ann");
  expect(read()).toBe("Ann's");
  await switchCodeHome(home, "ben");
  expect(existsSync(home)).toBe(false);
  markCodeHome(home, "ben");
  writeFileSync(state, "Ben's");
  await switchCodeHome(home, "ann");
  expect(read()).toBe("Ann's");

  renameSync(home, join(data, "code-of-others", "ann")); // the app ended half way through a switch
  await switchCodeHome(home, "ben");
  expect(read()).toBe("Ben's");
  await switchCodeHome(home, "ann");
  expect(read()).toBe("Ann's");
});
