// @vitest-environment happy-dom
import type { AccessGrant } from "@shared/bridge/remote-access";
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { button, click, renderPage } from "@/ui/test-page";
import { ComputerAccessDialog } from "./computer-access-dialog";

const folder = { id: "1", name: "recipes", path: "/home/mara/recipes", write: true };
const grant: AccessGrant = { enabled: true, connected: true, folders: [folder], terminal: false, computer: false };

let page: Awaited<ReturnType<typeof renderPage>>;
afterEach(async () => {
  await page.unmount();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a grant that could not be read at first is shown before it can be replaced", async () => {
  vi.useFakeTimers();
  const state = vi.fn(async () => grant).mockRejectedValueOnce(new Error("The shell is busy"));
  const save = vi.fn(async (_id: string, choices: object) => ({ ...grant, ...choices }));
  vi.stubGlobal("vyr", { computerSharing: { state, save, revoke: save, chooseFolder: save } });
  const workspace = { id: "home", name: "Home", origin: "https://bots.example.com" };
  page = await renderPage(<ComputerAccessDialog workspace={workspace} onClose={() => {}} />);
  expect(document.querySelector("[role=alert]")?.textContent).toContain("Could not load computer access.");
  expect(button("Share selected access")).toHaveProperty("disabled", true);

  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(document.querySelector("[role=alert]")).toBeNull();
  expect(document.body.textContent).toContain(folder.path);

  // The dialog reads the grant again, which must not undo the user's choice.
  await act(async () => document.querySelector<HTMLInputElement>("input[type=checkbox]")?.click());
  state.mockResolvedValue({ ...grant, enabled: false });
  await act(() => vi.advanceTimersByTimeAsync(3000));
  await click(button("Share selected access"));
  expect(save).toHaveBeenCalledWith("home", {
    folders: [{ ...folder, write: false }],
    terminal: false,
    computer: false,
  });

  await page.unmount();
  expect(vi.getTimerCount()).toBe(0);
});
