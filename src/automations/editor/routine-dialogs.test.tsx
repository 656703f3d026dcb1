// @vitest-environment happy-dom
import { act, type ReactNode, useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import type { Routine } from "@/lib/records/routine";
import { nextWholeHour } from "@/lib/schedules/dates";
import { shortDateTime } from "@/lib/time/recency";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, press, renderPage } from "@/ui/test-page";
import { CalendarItemDetail } from "../page/calendar-item-detail";
import { QuickCreateDialog } from "../page/quick-create-dialog";
import { seedForRoutine } from "./editor-seed";
import { RoutineEditor, type RoutineEditorProps } from "./routine-editor";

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

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const dialogs = (given: typeof props): [save: string, ReactNode][] => [
  ["Save", <QuickCreateDialog key="quick" {...given} onMore={() => {}} onSavedRoutine={() => {}} />],
  ["Schedule routine", <RoutineEditor key="editor" {...given} />],
];
const renderDialog = (dialog: ReactNode) =>
  renderPage(<AppStoreContext value={createAppStore()}>{dialog}</AppStoreContext>);
function ClosableEditor(given: Omit<RoutineEditorProps, "onClose">) {
  const [isOpen, setOpen] = useState(true);
  return isOpen && <RoutineEditor {...given} onClose={() => setOpen(false)} />;
}
const titleField = () => document.querySelector("input") as HTMLInputElement;
/** The first select field: how often a routine repeats in the editor, and its bot in the quick dialog. */
const firstSelect = () => document.querySelector("select") as HTMLSelectElement;
const choose = (value: string) =>
  act(async () => {
    firstSelect().value = value;
    firstSelect().dispatchEvent(new Event("change", { bubbles: true }));
  });

test.each(dialogs({ ...props, seed: { ...props.seed, at: 0 } }))(
  "a time that has passed is reported at once, with the next possible one (%s)",
  async (save, dialog) => {
    const { take } = installFakeBackend();
    const page = await renderDialog(dialog);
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
  const page = await renderDialog(dialog);
  await fill("Weekly report");
  await page.unmount();
  const again = await renderDialog(dialog);
  expect(titleField().value).toBe("Weekly report");
  await fill("Report");
  await again.unmount();
});

test.each([
  { way: "Escape", bots: props.bots, leave: () => press("Escape") },
  { way: "the button that creates the first bot", bots: [], leave: () => click(button("Create your first bot")) },
])("what was chosen for a new routine comes back with its text after $way, but not after Cancel", async (given) => {
  const editor = <ClosableEditor {...props} bots={given.bots} />;
  const page = await renderDialog(editor);
  await fill("Weekday report");
  await choose("weekdays");
  await given.leave();
  await page.unmount();
  const again = await renderDialog(editor);
  expect(firstSelect().value).toBe("weekdays");
  await click(button("Cancel"));
  await again.unmount();
  const sameTitle = { ...props.seed, name: "Weekday report" };
  const anew = await renderDialog(<ClosableEditor {...props} bots={given.bots} seed={sameTitle} />);
  expect(firstSelect().value).toBe("none");
  await anew.unmount();
});

test("a half-typed call does not turn a bot's next routine into a call", async () => {
  const seed = { ...props.seed, name: "", description: "" };
  const page = await renderDialog(<ClosableEditor {...props} seed={seed} routinesOnly={false} />);
  await click(button("Call"));
  await fill("Planning");
  await press("Escape");
  await page.unmount();
  const ofBot = await renderDialog(<ClosableEditor {...props} seed={seed} />);
  expect(titleField().value).toBe("Planning");
  expect(document.querySelector("[type=submit]")?.textContent).toBe("Schedule routine");
  await click(button("Cancel"));
  await ofBot.unmount();
});

test("unsaved choices for a new routine come back even if the default start has moved to the next hour", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2027, 0, 5, 14, 50) });
  const renderNewRoutine = () =>
    renderDialog(<RoutineEditor {...props} seed={{ ...props.seed, at: nextWholeHour() }} />);
  const page = await renderNewRoutine();
  await fill("Weekday report");
  await choose("weekdays");
  await press("Escape");
  await page.unmount();
  vi.setSystemTime(new Date(2027, 0, 5, 15, 10));
  const again = await renderNewRoutine();
  expect(firstSelect().value).toBe("weekdays");
  expect(document.querySelector<HTMLInputElement>('input[type="time"]')?.value).toBe("16:00");
  await click(button("Cancel"));
  await again.unmount();
});

test("a task that was typed for one bot does not come back for another", async () => {
  const seed = { ...props.seed, botIds: [], name: "", description: "" };
  const bots = [fakeBot("b"), fakeBot("c")];
  const dialog = <QuickCreateDialog {...props} {...{ seed, bots }} onMore={() => {}} onSavedRoutine={() => {}} />;
  const page = await renderDialog(dialog);
  await fill("Weekly report");
  await choose("c");
  await press("Escape");
  await page.unmount();
  const again = await renderDialog(dialog);
  expect(firstSelect().value).toBe("c");
  await fill("");
  await press("Escape");
  await again.unmount();
  const anew = await renderDialog(dialog);
  expect(firstSelect().value).toBe("b");
  await anew.unmount();
});

const routine: Routine = {
  ...{ id: "r", name: "Report", prompt: "Write it", target: "bot", botId: "b", runOn: "cloud", enabled: true },
  ...{ schedule: { type: "once", at: 0 }, durationMinutes: 30, rememberLastRun: false },
  ...{ nextRunAt: null, createdAt: 0, updatedAt: 0 },
};

test.each([
  { enabled: true, shown: "January 15 · 9:00 AM" },
  { enabled: false, shown: "Paused" },
])("the details of a routine show a date only if it runs then (enabled: $enabled)", async ({ enabled, shown }) => {
  installFakeBackend();
  const at = new Date(2040, 0, 15, 9).getTime();
  const item = {
    kind: "routine",
    id: "r",
    at,
    durationMinutes: 30,
    routine: { ...routine, enabled },
    run: null,
  } as const;
  const actions = { onClose, onEdit: () => {}, onCallChanged: () => {}, onOpenRoom: () => {} };
  const page = await renderDialog(<CalendarItemDetail item={item} bots={props.bots} {...actions} />);
  expect(document.querySelector("header p")?.textContent).toContain(shown);
  await page.unmount();
});

test("changes that come back in the editor of an existing routine are complete, and do not look saved", async () => {
  const editor = <RoutineEditor {...props} seed={seedForRoutine(routine)} />;
  const note = () => document.querySelector('[role="status"]')?.textContent;
  const page = await renderDialog(editor);
  expect(note()).toBeUndefined();
  await fill("Given up");
  await choose("weekdays");
  await press("Escape");
  await page.unmount();
  const again = await renderDialog(editor);
  expect(note()).toBe("Your changes aren’t saved yet.");
  expect(firstSelect().value).toBe("weekdays");
  await click(button("Cancel"));
  await again.unmount();
  const anew = await renderDialog(editor);
  expect(firstSelect().value).toBe("none");
  await anew.unmount();
});

test("unsaved changes of a routine come back whichever of its dates is opened", async () => {
  const schedule = { type: "daily", time: "08:00", weekdays: [0, 1, 2, 3, 4, 5, 6] } as const;
  const editDay = (day: number) => {
    const seed = seedForRoutine({ ...routine, schedule }, new Date(2040, 0, day, 8).getTime());
    return renderDialog(<RoutineEditor {...props} seed={seed} />);
  };
  const friday = await editDay(6);
  await fill("Report of the week");
  await choose("weekly");
  await press("Escape");
  await friday.unmount();
  const sunday = await editDay(8);
  expect(firstSelect().selectedOptions[0]?.text).toBe("Weekly on Fri");
  await click(button("Cancel"));
  await sunday.unmount();
});

test.each(dialogs(props))(
  "a dialog stays open while it saves, so that a refusal shows beside what was typed (%s)",
  async (save, dialog) => {
    onClose.mockClear();
    const { take } = installFakeBackend();
    const page = await renderDialog(dialog);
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
const execution = { target: "computer", deviceId: "desk", deviceName: "Desk" } as const;
const botInRoom = fakeBot("b", { threadId: "r", tasks: [roomThread, colleagues, fakeTask("pc", { execution })] });
test.each(dialogs({ ...props, bots: [botInRoom] }))(
  "results do not go to a colleague's or a room's thread, nor by default to one on a computer that may be off (%s)",
  async (save, dialog) => {
    const { take } = installFakeBackend();
    const page = await renderDialog(dialog);
    expect(document.body.textContent).not.toMatch(/Room #dev|Mara's thread/);
    await click(button(save));
    expect((await take("POST /api/routines")).body).toMatchObject({ resultsThreadId: null });
    await page.unmount();
  },
);

test.each(dialogs({ ...props, bots: [botInRoom] }))(
  "a routine that works on the user's computer does not claim to run without it (%s)",
  async (_, dialog) => {
    installFakeBackend();
    const page = await renderDialog(dialog);
    const results = document.querySelector<HTMLSelectElement>('select:has([value="pc"])');
    await act(async () => {
      Reflect.set(results ?? {}, "value", "pc");
      results?.dispatchEvent(new Event("change", { bubbles: true }));
    });
    expect(document.body.textContent).toContain("This thread works on Desk.");
    expect(document.body.textContent).not.toMatch(/whether or not this computer is on|can be asleep or off/);
    await page.unmount();
  },
);

test("a date and time that were entered first also apply to a monthly routine", async () => {
  const { take } = installFakeBackend();
  const page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <RoutineEditor {...props} />
    </AppStoreContext>,
  );
  await fill("2040-01-15", document.querySelector<HTMLInputElement>('[type="date"]'));
  await fill("14:05", document.querySelector<HTMLInputElement>('[type="time"]'));
  const repeat = document.querySelector<HTMLSelectElement>("select:has([value=monthly])");
  await act(async () => {
    Reflect.set(repeat ?? {}, "value", "monthly");
    repeat?.dispatchEvent(new Event("change", { bubbles: true }));
  });
  await click(button("Schedule routine"));
  expect((await take("POST /api/routines")).body).toMatchObject({ schedule: { expression: "5 14 15 * *" } });
  await page.unmount();
});
