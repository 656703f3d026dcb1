import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { openUsers } from "../accounts/users";
import type { OpenCollection } from "../records/collection";
import { openCollection } from "../records/collection";
import { openSessions } from "./sessions";

function openFolder(folder = mkdtempSync(join(tmpdir(), "orvane-sessions-"))) {
  const records: OpenCollection = (name, schema) => openCollection(folder, name, schema);
  const users = openUsers(records);
  return { folder, users, sessions: openSessions(records, "a key", users.byId) };
}

test("a refresh token works once, even across a restart, and reusing it ends the session", async () => {
  const { folder, users, sessions } = openFolder();
  const first = sessions.begin(await users.add("Ada@Example.com", "a good password"));
  const second = openFolder(folder).sessions.refresh(first.refresh_token);
  expect(second?.user.email).toBe("ada@example.com");

  const restarted = openFolder(folder).sessions;
  expect(restarted.userIdOf(second?.access_token ?? "")).toBe(first.user.id);
  expect(restarted.refresh(first.refresh_token)).toBeUndefined();
  expect(restarted.refresh(second?.refresh_token ?? "")).toBeUndefined();
  expect(restarted.userIdOf(second?.access_token ?? "")).toBeUndefined();
});

test("an access token with a wrong signature or altered claims is rejected", async () => {
  const { users, sessions } = openFolder();
  const { access_token: token } = sessions.begin(await users.add("ada@example.com", null));
  const [header, , signature] = token.split(".");
  const forged = Buffer.from(JSON.stringify({ session_id: "any" })).toString("base64url");
  expect(sessions.userIdOf(token)).toBeDefined();
  expect(sessions.userIdOf(`${header}.${forged}.${signature}`)).toBeUndefined();
  expect(sessions.userIdOf("nonsense")).toBeUndefined();
});

test("signing out ends the session even if the access token has expired", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const { users, sessions } = openFolder();
  const { access_token: token, refresh_token } = sessions.begin(await users.add("ada@example.com", null));
  vi.setSystemTime(Date.now() + 2 * 60 * 60 * 1000);
  expect([sessions.userIdOf(token), sessions.isOpen(token)]).toEqual([undefined, true]);
  sessions.end(token);
  expect(sessions.isOpen(token)).toBe(false);
  expect(sessions.refresh(refresh_token)).toBeUndefined();
});
