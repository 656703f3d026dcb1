import { randomBytes } from "node:crypto";
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userKey } from "../host/encryption/user-key";
import type { PageMessages } from "../host/page-messages";
import { registerSecretHandlers } from "./page-secrets";
import { SecretStore } from "./secret-store";

let folder: string;
const key = randomBytes(32);
const openStore = (findKey = async () => key, isReplacement = false, onLost = () => {}) =>
  new SecretStore(folder, onLost, async () => ({ key: await findKey(), isReplacement }));
const file = () => join(folder, "secrets.json");
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "orvane-secrets-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

test("a secret survives a restart and is readable only with the user's key", async () => {
  await openStore().set("pat", "orv_pat_secret");
  await openStore().set("PAT", "other");
  expect(await openStore().get("pat")).toBe("orv_pat_secret");
  expect(readFileSync(file(), "utf8")).not.toMatch(/orv_pat|b3J2X3BhdF/);
  expect(statSync(file()).mode & 0o777).toBe(0o600);
  expect(await openStore(async () => randomBytes(32)).get("pat")).toBeNull();
  await openStore().delete("pat");
  expect([await openStore().get("pat"), await openStore().get("PAT")]).toEqual([null, "other"]);
});

test("a secret can be replaced and deleted although the disk has no room for a new file", async () => {
  await openStore().set("session", "signed in");
  await openStore().set("other", "2");
  mkdirSync(join(folder, "secrets.json.new", "taken"), { recursive: true }); // makes each new version of the file fail
  await expect(openStore().set("a", "1")).rejects.toThrow();
  await expect(openStore().set("session", "a much longer session")).rejects.toThrow();
  await openStore().set("session", "refreshed");
  expect(await openStore().get("session")).toBe("refreshed");
  const before = readFileSync(file(), "utf8");
  await openStore().set("session", "shorter");
  const after = readFileSync(file(), "utf8");
  for (let written = 0; written <= after.length; written += 8) {
    writeFileSync(file(), after.slice(0, written) + before.slice(written)); // what a power failure can leave
    expect(await openStore().get("other")).toBe("2");
  }
  await openStore().delete("session");
  expect(openStore().names()).toEqual(["other"]);
  expect(await openStore().get("other")).toBe("2");
});

test("invalid names and values are rejected", async () => {
  const long = "a".repeat(64);
  await openStore().set(long, "x");
  expect(openStore().names()).toEqual([long]);
  for (const name of [`${long}a`, "1a", "a b", "a/b", "", undefined]) {
    await expect(openStore().set(name, "x")).rejects.toThrow("Invalid secret name");
    expect(await openStore().get(name)).toBeNull();
  }
  await expect(openStore().set("a", 1)).rejects.toThrow("Secret must be a string");
  expect(await openStore().get("constructor")).toBeNull();
});

test("without a key nothing is written and nothing is lost", async () => {
  await openStore().set("a", "1");
  const before = readFileSync(file(), "utf8");
  const locked = openStore(async () => {
    throw new Error("locked");
  });
  await expect(locked.set("b", "2")).rejects.toThrow("locked");
  expect(await locked.get("a")).toBeNull();
  expect(readFileSync(file(), "utf8")).toBe(before);
});

test("a damaged file is moved aside, and an unreadable one is left untouched", async () => {
  writeFileSync(file(), '{"a": "cut of');
  expect(await openStore().get("a")).toBeNull();
  await openStore().set("b", "2");
  const [aside = ""] = readdirSync(folder).filter((name) => name.includes("damaged"));
  expect(readFileSync(join(folder, aside), "utf8")).toBe('{"a": "cut of');
  expect(await openStore().get("b")).toBe("2");

  rmSync(file());
  mkdirSync(file());
  await expect(openStore().set("c", "3")).rejects.toThrow("EISDIR");
  await expect(openStore().delete("b")).rejects.toThrow("EISDIR");
});

test("the user's key is created once, in the keyring if there is one", async () => {
  const keyFile = join(folder, "keys", "key");
  const [first, second] = await Promise.all([userKey(keyFile, null), userKey(keyFile, null)]);
  expect(first.key).toEqual(second.key);
  expect(statSync(keyFile).mode & 0o777).toBe(0o600);
  writeFileSync(keyFile, ""); // As after a power failure.
  expect(await userKey(keyFile, null)).toEqual({ key: expect.any(Buffer), isReplacement: true });

  let stored: string | undefined;
  const keyring = {
    read: async () => stored,
    store: async (text: string) => {
      stored = text;
    },
  };
  const other = join(folder, "keys", "other");
  const inKeyring = await userKey(other, keyring);
  expect(readFileSync(other, "utf8")).not.toContain(stored);
  expect(await userKey(other, keyring)).toEqual(inKeyring);
  // While the keyring is unavailable no new key may be created, or existing secrets would be lost.
  const locked = { ...keyring, read: () => Promise.reject(new Error("locked")) };
  await expect(userKey(other, locked)).rejects.toThrow("keyring");

  stored = undefined; // As after a reset of the keyring.
  const replacement = await userKey(other, keyring);
  expect(replacement.isReplacement).toBe(true);
  expect(replacement.key).not.toEqual(inKeyring.key);
  expect(await userKey(other, keyring)).toEqual({ ...replacement, isReplacement: false });
});

test("secrets whose key is lost are reported once and no longer listed, and new ones can be stored", async () => {
  await openStore().set("local-computer.token", "1");
  const onLost = vi.fn();
  const store = openStore(async () => randomBytes(32), true, onLost);
  expect(await store.get("local-computer.token")).toBeNull();
  expect(store.names()).toEqual([]);
  await store.set("pat", "2");
  expect(await store.get("pat")).toBe("2");
  expect(onLost).toHaveBeenCalledTimes(1);
});

test("the page can store a provider key but not read it back", async () => {
  const handlers = new Map<string, (...args: unknown[]) => unknown>();
  const page: Pick<PageMessages, "handle"> = { handle: (channel, handler) => void handlers.set(channel, handler) };
  registerSecretHandlers(page, openStore());
  await handlers.get("credential:set")?.("voice", "key");
  expect(await openStore().get("credential.voice")).toBe("key");
  expect(await handlers.get("orvane:secret-get")?.("credential.voice")).toBeNull();
});
