// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PENDING_RESTORE_KEY } from "@/lib/backups/browser-state";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { CompanyBackupsGate } from "./company-backups-gate";

const CONNECTION = {
  status: "connected",
  cloudBackups: true,
  organization: { id: "acme", name: "Acme" },
  email: "mara@example.com",
};
const SUMMARY = {
  createdAt: 0,
  appVersion: "1",
  bots: 1,
  groups: 0,
  threads: 0,
  messages: 0,
  files: 0,
  bytes: 0,
  warnings: [],
  exclusions: [],
};
const listOf = (...ids: string[]) => ({
  backups: ids.map((id) => ({ id, status: "ready", sizeBytes: 1, passwordRequired: false })),
  usedBytes: 0,
  limits: { ownerQuotaBytes: 1, retainedSnapshots: 1 },
});

/** Resolve the pending calls of the shell, in the order in which the page made them. */
let states: ((state: object) => void)[];
let lists: ((list: object) => void)[];
let push: (state: object) => Promise<void>;
const restore = vi.fn(async () => {});
let page: Awaited<ReturnType<typeof renderPage>>;

const pageText = () => document.body.textContent;

beforeEach(async () => {
  [states, lists] = [[], []];
  localStorage.clear();
  vi.stubGlobal("vyr", {
    organization: { state: async () => CONNECTION, onState: () => () => {} },
    companyBackups: {
      state: () => new Promise((resolve) => states.push(resolve)),
      list: () => new Promise((resolve) => lists.push(resolve)),
      prepareRestore: async () => ({ id: "wanted", summary: SUMMARY }),
      restore,
      onState: (listener: (state: object) => void) => {
        push = (state) => act(async () => listener(state));
        return () => {};
      },
    },
  });
  page = await renderPage(<CompanyBackupsGate />);
});
afterEach(async () => {
  await page.unmount();
  vi.unstubAllGlobals();
});

test("a pushed state beats the loaded one, and only the newest load counts", async () => {
  await push({ message: "pushed" });
  await act(async () => states[0]?.({ message: "loaded" }));
  expect(pageText()).toContain("pushed");

  await push({ message: "done", lastBackupAt: 1 });
  await push({ message: "done", lastBackupAt: 1 });
  expect(lists).toHaveLength(2);
  await act(async () => lists[1]?.(listOf("newer")));
  await act(async () => lists[0]?.(listOf("older")));
  expect(pageText()).toContain("newer");
  expect(pageText()).not.toContain("older");
  expect(pageText()).toContain("Loading your cloud backups…");
  await act(async () => states[1]?.({ message: "loaded" }));
  expect(pageText()).toContain("done");
  expect(pageText()).not.toContain("Loading your cloud backups…");
});

test("a restore does not take the place of one that waits for the restart", async () => {
  localStorage.setItem(PENDING_RESTORE_KEY, "other");
  await act(async () => {
    states[0]?.({});
    lists[0]?.(listOf("entry"));
  });
  await click(button("Restore this backup"));
  await click(button("Validate backup"));
  await fill("REPLACE");
  await click(button("Replace workspace"));
  expect(pageText()).toContain("The replacement could not be confirmed.");
  expect(restore).not.toHaveBeenCalled();
  expect(localStorage.getItem(PENDING_RESTORE_KEY)).toBe("other");
});
