import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { recordCodeHomeOwner, switchCodeHome } from "./home";

const data = mkdtempSync(join(tmpdir(), "code-home-"));
afterAll(() => rmSync(data, { recursive: true }));

test("each account finds its own projects, also those from before homes had owners and after a crash", async () => {
  const home = join(data, "code");
  const state = join(home, "state.json");
  const readState = () => (existsSync(state) ? readFileSync(state, "utf8") : undefined);
  mkdirSync(home);
  writeFileSync(state, "Ann's");

  await switchCodeHome(home, "ann");
  expect(readState()).toBe("Ann's");
  await switchCodeHome(home, "ben");
  expect(existsSync(home)).toBe(false);
  recordCodeHomeOwner(home, "ben");
  writeFileSync(state, "Ben's");
  await switchCodeHome(home, "ann");
  expect(readState()).toBe("Ann's");

  renameSync(home, join(data, "code-of-others", "ann")); // As if the app had exited in the middle of a switch.
  await switchCodeHome(home, "ben");
  expect(readState()).toBe("Ben's");
  await switchCodeHome(home, "ann");
  expect(readState()).toBe("Ann's");
});

test("a home that nobody has claimed yet replaces no one's projects", async () => {
  const home = join(data, "settings-first");
  const state = join(home, "state.json");
  recordCodeHomeOwner(home, "ann");
  writeFileSync(state, "Ann's");
  await switchCodeHome(home, "ben");
  mkdirSync(home); // As if Code had stored a setting before Ben opened a folder.
  for (const user of ["ann", "ben", "ann"]) await switchCodeHome(home, user);
  expect(readFileSync(state, "utf8")).toBe("Ann's");
});
