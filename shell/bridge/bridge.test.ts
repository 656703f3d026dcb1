import * as remoteAccess from "@shared/bridge/remote-access";
import { expect, test } from "vitest";
import type { z } from "zod";
import { collectClientState } from "./client-state";
import { bridgeMembers } from "./members";
import { parsePageSwitches, REMOTE_SAFE } from "./page-switches";

const ORIGIN = "http://app.localhost";
const REQUEST = "1b4e28ba-2fa1-41d2-883f-0016d3cca427";
const membersFor = (...commandLine: string[]) => bridgeMembers(ORIGIN, parsePageSwitches(commandLine));

test("the switches of the page's command line choose its members", () => {
  expect(membersFor("--orvane-code-available=0")).not.toHaveProperty("code");
  expect(Object.keys(membersFor("--orvane-code-available=1").code ?? {})).toHaveLength(13);
  expect(membersFor("--vym-company-desktop=10")).not.toHaveProperty("organization");
  expect(membersFor("--vym-company-desktop=1")).toMatchObject({ organization: {}, companyBackups: {} });
  expect(membersFor("--opennibbbot-remote-client")).toMatchObject({ remoteClient: { active: { value: true } } });
  expect(membersFor(`--vym-local-origin=${ORIGIN}`)).toHaveProperty("orvane");
  expect(Object.keys(membersFor("--vym-local-origin=http://other.localhost"))).toEqual([...REMOTE_SAFE]);
});

test("the page can read the fixed answers about remote access", () => {
  const resolves = (schema: z.ZodType) => ({ kind: "resolve", result: expect.schemaMatching(schema) });
  expect(membersFor()).toMatchObject({
    remoteClient: { state: resolves(remoteAccess.remoteClientStateSchema) },
    environments: {
      state: resolves(remoteAccess.savedWorkspacesStateSchema),
      addFromLink: resolves(remoteAccess.workspaceAddedSchema),
    },
    companion: { state: resolves(remoteAccess.companionStateSchema.nullable()) },
    companionAccount: { state: resolves(remoteAccess.companionAccountStateSchema.nullable()) },
    computerSharing: {
      state: resolves(remoteAccess.accessGrantSchema),
      chooseFolder: resolves(remoteAccess.chosenFolderSchema),
      save: resolves(remoteAccess.accessGrantSchema.nullish()),
    },
  });
});

test("only the local page of a managed desktop hands over its state, and only in full", async () => {
  const managed = parsePageSwitches(["--vym-company-desktop=1", `--vym-local-origin=${ORIGIN}`]);
  /** Simulates a page of this origin with these `localStorage` entries, and evaluates expressions in it. */
  const pageAt = (origin: string, stored: Readonly<Record<string, string>>) => ({
    run: async (expression: string) =>
      new Function("location", "localStorage", `return ${expression}`)(
        { origin },
        { getItem: (key: string) => stored[key] ?? null },
      ),
  });
  const page = pageAt(ORIGIN, { "vym-skin": "dusk", "vym-secret": "no" });
  const unavailable = { requestId: REQUEST, unavailable: true };
  expect(await collectClientState(page, REQUEST, managed)).toEqual({
    requestId: REQUEST,
    clientState: { "vym-skin": "dusk" },
  });
  expect(await collectClientState(pageAt("http://other.localhost", {}), REQUEST, managed)).toEqual(unavailable);
  const full = pageAt(ORIGIN, { "vym-drafts": "é".repeat(1024 * 1024) });
  expect(await collectClientState(full, REQUEST, managed)).toEqual(unavailable);
  expect(await collectClientState(page, REQUEST.toUpperCase(), managed)).toBeUndefined();
  expect(await collectClientState(page, REQUEST, { hasCode: true, localOrigin: ORIGIN })).toBeUndefined();
});
