// @vitest-environment happy-dom
import { readdirSync, readFileSync } from "node:fs";
import { afterEach, expect, test, vi } from "vitest";
import { z } from "zod";
import { claimBrowserForUser } from "./browser-owner";
import { fillLocalStorage } from "./fake-full-storage";
import { readStored, readStoredText, writeStored, writeStoredText } from "./stored";
import { createStoredChoice } from "./stored-choice";
import { createStoredValue } from "./stored-value";

const size = z.object({ width: z.number() });

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test.each([undefined, "", "{", "null", '{"width":"wide"}'])("%s in storage gives the fallback", (text) => {
  if (text !== undefined) localStorage.setItem("vym-skin", text);
  expect(readStored("vym-skin", size, { width: 1 })).toEqual({ width: 1 });
});

test("reads back a written value", () => {
  expect(writeStored("vym-skin", { width: 2 })).toBe(true);
  expect(readStored("vym-skin", size, { width: 1 })).toEqual({ width: 2 });
});

test("works without localStorage", () => {
  vi.stubGlobal("localStorage", undefined);
  expect(writeStored("vym-skin", { width: 2 })).toBe(false);
  expect(readStored("vym-skin", size, { width: 1 })).toEqual({ width: 1 });
});

test.each([
  { kind: "choice", stored: createStoredChoice("vym-send-key", ["list", "grid"]), text: "grid", value: "grid" },
  { kind: "value", stored: createStoredValue("vym-drafts", (value) => value as number[], []), text: "[2]", value: [2] },
])("a stored $kind follows other windows while it is watched", ({ stored, text, value }) => {
  const key = typeof value === "string" ? "vym-send-key" : "vym-drafts";
  const changeElsewhere = (changedKey: string | null) =>
    window.dispatchEvent(new StorageEvent("storage", { key: changedKey }));
  const changed = vi.fn();
  const stop = stored.watch(changed);
  localStorage.setItem(key, text);
  changeElsewhere("another key");
  expect(changed).not.toHaveBeenCalled();
  changeElsewhere(key);
  changeElsewhere(null); // the other window cleared the storage
  expect(changed).toHaveBeenCalledTimes(2);
  expect(stored.read()).toEqual(value);
  stop();
  changeElsewhere(key);
  expect(changed).toHaveBeenCalledTimes(2);
});

test("another user finds neither this one's data nor what ends with the sign-in, and both keep their own", () => {
  const folderKey = "orvane.design.session.v2:/home/team/site";
  const users = ["0a000000-0000-4000-8000-000000000001", "0a000000-0000-4000-8000-000000000002"] as const;
  const read = () =>
    (["orvane.memory-journal.v1", folderKey, "orvane.analytics.person", "vym-skin"] as const).map(readStoredText);
  for (const user of users) {
    claimBrowserForUser(user);
    expect(read()).toEqual([undefined, undefined, undefined, user === users[0] ? undefined : "lagoon"]);
    for (const key of ["orvane.memory-journal.v1", folderKey, "orvane.analytics.person"] as const)
      writeStoredText(key, user);
    writeStoredText("vym-skin", "lagoon");
  }
  for (const user of users) {
    claimBrowserForUser(user);
    expect(read()).toEqual([user, user, undefined, "lagoon"]);
  }
});

test("in a full storage, both users still have their own data", () => {
  const users = ["0a000000-0000-4000-8000-000000000001", "0a000000-0000-4000-8000-000000000002"] as const;
  claimBrowserForUser(users[0]);
  writeStoredText("orvane.memory-journal.v1", "first");
  writeStoredText("vym-drafts", "unsent");
  const endFull = fillLocalStorage((name, text) => name.startsWith("vym-drafts:") && text === "unsent");
  claimBrowserForUser(users[1]);
  expect(readStoredText("vym-drafts")).toBeUndefined();
  writeStoredText("vym-drafts", "second");
  claimBrowserForUser(users[0]);
  expect((["orvane.memory-journal.v1", "vym-drafts"] as const).map(readStoredText)).toEqual(["first", "unsent"]);
  claimBrowserForUser(users[1]);
  expect(readStoredText("vym-drafts")).toBe("second");
  endFull();
});

/**
 * Files that may access storage directly. They use only keys of type `StoredKey`, and the secrets listed in
 * `stored-keys.ts`.
 */
const DIRECT_ACCESS = [
  "/src/backups/company/company-backup-dialog.tsx",
  "/src/backups/workspace/import-backup-card.tsx",
  "/src/lib/session/secrets.ts",
  "/src/lib/storage/database.ts",
  "/src/lib/storage/local-storage.ts",
  "/src/settings/restore/finish-restore-screen.tsx",
];

test("no other module gets past the list of keys, which the type check enforces", () => {
  const files = readdirSync("src", { recursive: true, encoding: "utf8" })
    .map((path) => `/src/${path.replaceAll("\\", "/")}`)
    .filter((path) => /\.tsx?$/.test(path) && !/\.test\.|\/fake-|^\/src\/gallery\//.test(path))
    .filter((path) => {
      const code = readFileSync(`.${path}`, "utf8").replace(/^\s*(\/?\*|\/\/).*$/gm, "");
      return /\blocalStorage\b(?=[.,;)])|\bindexedDB\./.test(code);
    });
  expect(files.sort()).toEqual(DIRECT_ACCESS);
});
