// @vitest-environment happy-dom
import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { act, createRef } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { forgetSharedOperations } from "@/lib/local-api/use-action";
import { shownError } from "@/store/fake-backend";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { FastModeMenu } from "./fast-mode-menu";

const status = {
  platform: "linux",
  fast: {
    configured: true,
    enabled: true,
    usage: { runs: 0, steps: 0, decisions: 0, cost: 0, seconds: 0, last: null },
  },
} as LocalComputerStatus;

let finishCheck: (result: object) => void;
const setFastKey = vi.fn(async () => status);

beforeEach(() => {
  forgetSharedOperations();
  setFastKey.mockClear();
  const testFast = () => new Promise((resolve) => (finishCheck = resolve));
  vi.stubGlobal("vyr", { localComputer: { testFast, setFastKey } });
});

async function startSaving() {
  const popover = { id: "fast", open: true, onClose: () => {}, anchor: createRef<HTMLButtonElement>() };
  const page = await renderPage(<FastModeMenu status={status} popover={popover} />);
  await click(button("Replace key"));
  await fill("sk-or-new");
  await click(button("Save"));
  return page;
}

test("a key whose check was cancelled is never saved, and the next one can be saved at once", async () => {
  await startSaving();
  await click(button("Cancel"));
  await act(async () => finishCheck({ ok: true, ms: 200 }));
  expect(setFastKey).not.toHaveBeenCalled();

  await click(button("Replace key"));
  await fill("sk-or-other");
  await click(button("Save"));
  await act(async () => finishCheck({ ok: true, ms: 200 }));
  expect(setFastKey.mock.calls).toEqual([["sk-or-other"]]);
});

test("a key is saved although the menu was closed during its check, and a refusal shows in a notice", async () => {
  for (const result of [
    { ok: true, ms: 200 },
    { ok: false, error: "OpenRouter rejected this key." },
  ]) {
    const page = await startSaving();
    await page.unmount();
    await act(async () => finishCheck(result));
  }
  expect(setFastKey.mock.calls).toEqual([["sk-or-new"]]);
  expect(shownError()).toBe("OpenRouter rejected this key.");
});
