import { expect, test } from "vitest";
import type { AuthSession } from "@/lib/session/session-client";
import { canPairOthers, isChatOnlySession, minutesLeft, sessionSeenText } from "./server-sessions";

const sessionWith = (...scopes: string[]): AuthSession => ({
  kind: "session",
  id: "",
  label: "",
  scopes,
  expiresAt: 0,
});

test.each<{ session: AuthSession | undefined; mayPair: boolean; isChatOnly: boolean }>([
  { session: sessionWith("admin", "client"), mayPair: true, isChatOnly: false },
  { session: sessionWith("client"), mayPair: false, isChatOnly: true },
  { session: sessionWith("user"), mayPair: false, isChatOnly: true },
  { session: { kind: "loopback" }, mayPair: true, isChatOnly: false },
  { session: { kind: "unreachable", error: "" }, mayPair: false, isChatOnly: false },
  { session: undefined, mayPair: false, isChatOnly: false },
])("what $session may do", ({ session, mayPair, isChatOnly }) => {
  expect([canPairOthers(session), isChatOnlySession(session)]).toEqual([mayPair, isChatOnly]);
});

test("times are rounded so that none is promised too long", () => {
  expect([61_000, 1, 0, -1].map((time) => minutesLeft(time, 0))).toEqual([2, 1, 0, 0]);
  const seen = [59_000, 90 * 60_000, 1439 * 60_000, 1440 * 60_000].map((age) => sessionSeenText(0, age));
  expect(seen).toEqual(["just now", "2 h ago", "24 h ago", "1 d ago"]);
});
