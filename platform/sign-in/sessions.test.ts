import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { openPeople } from "../accounts/people";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { openSessions } from "./sessions";

function openFolder(folder = mkdtempSync(join(tmpdir(), "orvane-sessions-"))) {
  const records: Platform["records"] = (name, schema) => openCollection(folder, name, schema);
  const people = openPeople(records);
  return { folder, people, sessions: openSessions(records, "a key", people.byId) };
}

test("a refresh token works once, even across a restart, and reusing it ends the session", async () => {
  const { folder, people, sessions } = openFolder();
  const first = sessions.begin(await people.add("Ada@Example.com", "a good password"));
  const second = openFolder(folder).sessions.refresh(first.refresh_token);
  expect(second?.user.email).toBe("ada@example.com");

  const restarted = openFolder(folder).sessions;
  expect(restarted.personOf(second?.access_token ?? "")).toBe(first.user.id);
  expect(restarted.refresh(first.refresh_token)).toBeUndefined();
  expect(restarted.refresh(second?.refresh_token ?? "")).toBeUndefined();
  expect(restarted.personOf(second?.access_token ?? "")).toBeUndefined();
});

test("an access token with a wrong signature or altered claims is rejected", async () => {
  const { people, sessions } = openFolder();
  const { access_token: token } = sessions.begin(await people.add("ada@example.com", null));
  const [header, , signature] = token.split(".");
  const forged = Buffer.from(JSON.stringify({ session_id: "any" })).toString("base64url");
  expect(sessions.personOf(token)).toBeDefined();
  expect(sessions.personOf(`${header}.${forged}.${signature}`)).toBeUndefined();
  expect(sessions.personOf("nonsense")).toBeUndefined();
});
