// @vitest-environment happy-dom
import { act, useRef, useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { showNotice } from "@/lib/notices/notices";
import { runBackHandler } from "@/lib/overlays/back-handlers";
import { Button } from "./button";
import { ModalShell } from "./confirm-dialog";
import { Dialog } from "./dialog";
import { NameEditor } from "./inline-rename-field";
import { PopoverMenu } from "./menu";
import { MenuItem } from "./menu-item";
import { NoticeHost } from "./notice-host";
import { usePopover } from "./popover";
import { button, click, fill, focused, press, renderPage } from "./test-page";

let page: Awaited<ReturnType<typeof renderPage>>;
afterEach(() => page.unmount());

/** A dialog with a menu whose first item opens a confirmation. */
function ThreeLayers({ onRowClick }: { readonly onRowClick?: () => void }) {
  const [isOpen, setOpen] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const menu = usePopover();
  const stopAsking = () => setAsking(false);
  const askForConfirmation = () => {
    menu.close();
    setAsking(true);
  };
  return (
    // biome-ignore lint/a11y: simulates a clickable row
    <div onClick={onRowClick}>
      <Button onClick={() => setOpen(true)}>Settings</Button>
      {isOpen && (
        <Dialog title="Settings" onClose={() => setOpen(false)}>
          <Button {...menu.trigger}>More</Button>
          <PopoverMenu label="More" {...menu.popover}>
            <MenuItem title="Delete" onClick={askForConfirmation} />
            <MenuItem title="Pin" />
            <MenuItem title="Paste" />
            <MenuItem title="Move" disabled />
          </PopoverMenu>
          <ModalShell
            open={isAsking}
            title="Delete Scout?"
            body="For good."
            confirmLabel="Delete bot"
            onCancel={stopAsking}
            onConfirm={stopAsking}
          />
        </Dialog>
      )}
    </div>
  );
}

/** A confirmation whose opener is unmounted. */
function Vanishing() {
  const [step, setStep] = useState<"row" | "asking" | "done">("row");
  const list = useRef<HTMLButtonElement>(null);
  return (
    <>
      <button ref={list} type="button">
        List
      </button>
      {step === "row" && <Button onClick={() => setStep("asking")}>Remove</Button>}
      <ModalShell
        open={step === "asking"}
        title="Remove?"
        body=""
        confirmLabel="Yes"
        onCancel={() => {}}
        onConfirm={() => setStep("done")}
        returnFocusRef={list}
      />
    </>
  );
}

/** A menu in which a name is edited. */
function MenuWithName({ onFinish }: { readonly onFinish: (name: string | undefined) => void }) {
  const menu = usePopover();
  return (
    <>
      <Button {...menu.trigger}>Rename</Button>
      <PopoverMenu label="Rename" {...menu.popover}>
        <NameEditor value="Launch" onFinish={onFinish} />
      </PopoverMenu>
      <Button>Elsewhere</Button>
    </>
  );
}

const openRoles = () => ["dialog", "menu", "alertdialog"].filter((role) => document.querySelector(`[role="${role}"]`));

async function openAll() {
  page = await renderPage(<ThreeLayers />);
  await click(button("Settings"));
  await click(button("More"));
  await click(button("Delete"));
}

test("Escape closes the topmost layer, and focus returns to each layer's opener", async () => {
  await openAll();
  expect([openRoles(), focused()]).toEqual([["dialog", "alertdialog"], "Cancel"]);
  await press("Escape");
  expect([openRoles(), focused()]).toEqual([["dialog"], "More"]);
  await click(button("More"));
  await press("Escape");
  expect([openRoles(), focused()]).toEqual([["dialog"], "More"]);
  await press("Escape");
  expect([openRoles(), focused()]).toEqual([[], "Settings"]);
});

test("the phone's back button closes one layer at a time, then leaves the press to the app", async () => {
  await openAll();
  await act(async () => void runBackHandler());
  expect(openRoles()).toEqual(["dialog"]);
  await act(async () => void runBackHandler());
  expect(openRoles()).toEqual([]);
  expect(runBackHandler()).toBe(false);
});

test("Tab wraps inside a confirmation", async () => {
  await openAll();
  await press("Tab", { shiftKey: true });
  expect(focused()).toBe("Delete bot");
  await press("Tab");
  expect(focused()).toBe("Cancel");
});

test("Escape during an IME composition closes nothing", async () => {
  await openAll();
  await press("Escape", { isComposing: true });
  expect(openRoles()).toEqual(["dialog", "alertdialog"]);
});

test("the page never sees an Escape that closed a layer", async () => {
  const listener = vi.fn();
  window.addEventListener("keydown", listener);
  await openAll();
  await press("Escape");
  expect(listener).not.toHaveBeenCalled();
  await press("x");
  expect(listener).toHaveBeenCalledOnce();
  window.removeEventListener("keydown", listener);
});

test("a backdrop press closes the open menu but not the dialog", async () => {
  page = await renderPage(<ThreeLayers />);
  await click(button("Settings"));
  await click(button("More"));
  const backdrop = document.querySelector<HTMLElement>('[role="dialog"]')?.parentElement;
  await click(backdrop!);
  expect([openRoles(), focused()]).toEqual([["dialog"], "More"]);
  await click(backdrop!);
  expect([openRoles(), focused()]).toEqual([[], "Settings"]);
});

test("a press outside a menu saves the name that is typed in it", async () => {
  const onFinish = vi.fn<(name: string | undefined) => void>();
  page = await renderPage(<MenuWithName onFinish={onFinish} />);
  await click(button("Rename"));
  await fill("Release");
  await click(button("Elsewhere"));
  expect(openRoles()).toEqual([]);
  expect(onFinish.mock.calls.map(([name]) => name)).toEqual(["Release"]);
});

test("a click in a layer does not bubble to the row that opened it", async () => {
  const onRowClick = vi.fn();
  page = await renderPage(<ThreeLayers onRowClick={onRowClick} />);
  await click(button("Settings"));
  onRowClick.mockClear();
  await click(button("More"));
  await click(button("Pin"));
  expect(onRowClick).not.toHaveBeenCalled();
});

test("arrows, Home, End and letters move through a menu; Tab closes it and stays in the dialog", async () => {
  page = await renderPage(<ThreeLayers />);
  await click(button("Settings"));
  await click(button("More"));
  const visited = [focused()];
  for (const key of ["ArrowDown", "End", "ArrowDown", "p", "a"]) {
    await press(key);
    visited.push(focused());
  }
  expect(visited).toEqual(["Delete", "Pin", "Paste", "Delete", "Pin", "Paste"]);
  await press("Tab");
  expect([openRoles(), focused()]).toEqual([["dialog"], "Close"]);
});

test("a notice restores focus when it closes", async () => {
  page = await renderPage(
    <>
      <Button onClick={() => showNotice({ text: "Archived" })}>Archive</Button>
      <NoticeHost />
    </>,
  );
  await click(button("Archive"));
  await click(button("Close"));
  expect(focused()).toBe("Archive");
});

test("focus goes to returnFocusRef if the opener is gone", async () => {
  page = await renderPage(<Vanishing />);
  await click(button("Remove"));
  await click(button("Yes"));
  expect(focused()).toBe("List");
});
