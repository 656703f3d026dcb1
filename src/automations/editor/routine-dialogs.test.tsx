// @vitest-environment happy-dom
import { act, type ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { nextWholeHour } from "@/lib/schedules/dates";
import { shortDateTime } from "@/lib/time/recency";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, press, renderPage } from "@/ui/test-page";
import { QuickCreateDialog } from "../page/quick-create-dialog";
import { RoutineEditor } from "./routine-editor";

const onClose = vi.fn();
const props = {
  seed: {
    kind: "routine",
    at: Date.now() + 3_600_000,
    durationMinutes: 30,
    botIds: ["b"],
    name: "Report",
    description: "Write it",
  },
  bots: [fakeBot("b")] as readonly Bot[],
  routinesOnly: true,
  onClose,
  onSavedCall: () => {},
} as const;

afterEach(() => vi.unstubAllGlobals());

const dialogs = (given: typeof props): [save: string, ReactNode][] => [
  ["Save", <QuickCreateDialog key="quick" {...given} onMore={() => {}} onSavedRoutine={() => {}} />],
  ["Schedule routine", <RoutineEditor key="editor" {...given} />],
];
const titleField = () => document.querySelector("input") as HTMLInputElement;

test.each(dialogs({ ...props, seed: { ...props.seed, at: 0 } }))(
  "a time that has passed is reported at once, with the next possible one (%s)",
  async (save, dialog) => {
    const { take } = installFakeBackend();
    const page = await renderPage(<AppStoreContext value={createAppStore()}>{dialog}</AppStoreContext>);
    expect(document.body.textContent).toContain("This time has passed.");
    expect(button(save)).toHaveProperty("disabled", true);
    await click(button(`Use ${shortDateTime(nextWholeHour())}`));
    expect(document.body.textContent).not.toContain("This time has passed.");
    await click(button(save));
    expect((await take("POST /api/routines")).body).toMatchObject({ schedule: { at: nextWholeHour() } });
    await page.unmount();
  },
);

test.each(dialogs(props))("what was typed for a new event is still there after closing it (%s)", async (_, dialog) => {
  const renderDialog = () => renderPage(<AppStoreContext value={createAppStore()}>{dialog}</AppStoreContext>);
  const page = await renderDialog();
  await fill("Weekly report");
  await page.unmount();
  const again = await renderDialog();
  expect(titleField().value).toBe("Weekly report");
  await fill("Report");
  await again.unmount();
});

test.each(dialogs(props))(
  "a dialog stays open while it saves, so that a refusal shows beside what was typed (%s)",
  async (save, dialog) => {
    onClose.mockClear();
    const { take } = installFakeBackend();
    const page = await renderPage(<AppStoreContext value={createAppStore()}>{dialog}</AppStoreContext>);
    await click(button(save));
    const request = await take("POST /api/routines");
    await press("Escape");
    await click(button("Close"));
    expect(onClose).not.toHaveBeenCalled();
    const isReadOnly = () => [titleField(), document.querySelector("textarea")].map((field) => field?.readOnly);
    expect(isReadOnly()).toEqual([true, true]); // the dialog would close with text that is typed now

    await act(async () => request.respond({ error: "Orvane is unreachable right now." }, 502));
    await vi.waitFor(() => expect(document.querySelector('[role="alert"]')?.textContent).toMatch("unreachable"));
    expect(titleField().value).toBe("Report");
    expect(isReadOnly()).toEqual([false, false]);
    await press("Escape");
    expect(onClose).toHaveBeenCalledOnce();
    await page.unmount();
  },
);

const roomThread = fakeTask("r", { isForRoom: true, title: "Room #dev" });
const colleagues = fakeTask("c", { ownership: "shared", title: "Mara's thread" });
const botInRoom = fakeBot("b", { threadId: "r", tasks: [roomThread, colleagues] });
test.each(dialogs({ ...props, bots: [botInRoom] }))(
  "results do not go to a colleague's thread, or to one in which the bot works for a room and others can ask for them (%s)",
  async (save, dialog) => {
    const { take } = installFakeBackend();
    const page = await renderPage(<AppStoreContext value={createAppStore()}>{dialog}</AppStoreContext>);
    expect(document.body.textContent).not.toMatch(/Room #dev|Mara's thread/);
    await click(button(save));
    expect((await take("POST /api/routines")).body).toMatchObject({ resultsThreadId: null });
    await page.unmount();
  },
);
