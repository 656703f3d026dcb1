// @vitest-environment happy-dom
import { act, type ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, press, renderPage } from "@/ui/test-page";
import { QuickCreateDialog } from "../page/quick-create-dialog";
import { RoutineEditor } from "./routine-editor";

const onClose = vi.fn();
const props = {
  seed: { kind: "routine", at: 0, durationMinutes: 30, botIds: ["b"], name: "Report", description: "Write it" },
  bots: [fakeBot("b")],
  routinesOnly: true,
  onClose,
  onSavedCall: () => {},
} as const;

afterEach(() => vi.unstubAllGlobals());

test.each<[save: string, ReactNode]>([
  ["Save", <QuickCreateDialog key="quick" {...props} onMore={() => {}} onSavedRoutine={() => {}} />],
  ["Schedule routine", <RoutineEditor key="editor" {...props} />],
])("a dialog stays open while it saves, so that a refusal shows beside what was typed (%s)", async (save, dialog) => {
  onClose.mockClear();
  const { take } = installFakeBackend();
  const page = await renderPage(<AppStoreContext value={createAppStore()}>{dialog}</AppStoreContext>);
  await click(button(save));
  const request = await take("POST /api/routines");
  await press("Escape");
  await click(button("Close"));
  expect(onClose).not.toHaveBeenCalled();

  await act(async () => request.respond({ error: "Orvane is unreachable right now." }, 502));
  await vi.waitFor(() => expect(document.querySelector('[role="alert"]')?.textContent).toMatch("unreachable"));
  expect(document.querySelector("input")?.value).toBe("Report");
  await press("Escape");
  expect(onClose).toHaveBeenCalledOnce();
  await page.unmount();
});
