// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { dialogDocument } from "./dialog-page";
import type { Question } from "./question";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Evaluates the script of a dialog's document, as a browser window would. */
function runDialogScript(question: Question): void {
  document.body.replaceChildren();
  const html = dialogDocument(question, { color: "#fff", isDark: false });
  const [, script = ""] = /<script>(.*)<\/script>/s.exec(html) ?? [];
  // biome-ignore lint/security/noGlobalEval: see above
  globalThis.eval(script);
}

test("a question that opens while the user types takes no answer until they have stopped", async () => {
  vi.useFakeTimers();
  const requests: string[] = [];
  vi.stubGlobal("fetch", async (step: string) => void requests.push(step));
  runDialogScript({ kind: "buttons", title: "Orvane", message: "Allow it?", detail: "", buttons: ["Allow", "Deny"] });
  const allow = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Allow");
  for (const key of ["a", "Escape", "b", "c", "d", "e", "f"]) {
    vi.advanceTimersByTime(100);
    (document.activeElement ?? window).dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
    allow?.click();
  }
  expect(requests).toEqual([]);
  vi.advanceTimersByTime(500);
  expect(document.activeElement).toBe(allow);
  allow?.click();
  expect(requests).toEqual(["answer"]);
});

test("a path that is typed before the first folder has been listed is kept, and chosen", async () => {
  const requests: [step: string, body: unknown][] = [];
  let list = () => {};
  const listed = new Promise<void>((resolve) => {
    list = resolve;
  });
  vi.stubGlobal("fetch", async (step: string, { body = "" }: { readonly body?: string }) => {
    requests.push([step, body]);
    await listed;
    return Response.json({ folder: body, separator: "/", parent: "/", folders: [], files: [] });
  });
  runDialogScript({ kind: "folder", title: "Share a folder", accept: "Share", start: "/home/ada" });

  const path = document.querySelector("input");
  if (path) path.value = "/home/ada/garden";
  const share = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Share");
  share?.click();
  list();
  await vi.waitFor(() => expect(requests.at(-1)).toEqual(["answer", "/home/ada/garden"]));
});

test("Enter shares nothing before the user has opened a folder", async () => {
  const answered: unknown[] = [];
  vi.stubGlobal("fetch", async (step: string, { body = "" }: { readonly body?: string }) => {
    if (step === "answer") answered.push(body);
    const folders = [{ name: "garden", path: "/home/ada/garden" }];
    return Response.json({ folder: body, separator: "/", parent: "/home", folders, files: [] });
  });
  runDialogScript({ kind: "folder", title: "Share a folder", accept: "Share", start: "/home/ada" });
  const button = (name: string) => [...document.querySelectorAll("button")].find((one) => one.textContent === name);
  await vi.waitFor(() => expect(button("garden")).toBeDefined());
  expect(document.activeElement).not.toBe(button("Share"));
  button("Share")?.click();
  await vi.waitFor(() =>
    expect(document.querySelector("[role=alert]")?.textContent).toContain("Open the folder first"),
  );
  button("garden")?.click();
  await vi.waitFor(() => expect(document.querySelector("input")?.value).toBe("/home/ada/garden"));
  button("Share")?.click();
  await vi.waitFor(() => expect(answered).toEqual(["/home/ada/garden"]));
});

test("Enter and Escape of an input method only change the file name", async () => {
  const steps: string[] = [];
  vi.stubGlobal("fetch", async (step: string, { body = "" }: { readonly body?: string }) => {
    steps.push(step);
    return Response.json({ folder: body, separator: "/", parent: "/", folders: [], files: [] });
  });
  runDialogScript({ kind: "save", title: "Save", name: "会議", start: "/home/ada" });
  const [, name] = document.querySelectorAll("input");
  const press = (key: string, isComposing: boolean) =>
    name?.dispatchEvent(new KeyboardEvent("keydown", { key, isComposing, bubbles: true }));
  await vi.waitFor(() => expect(steps).toEqual(["list"]));
  for (const key of ["Enter", "Escape"]) press(key, true);
  press("Enter", false);
  await vi.waitFor(() => expect(steps).toContain("answer"));
  expect(steps).toEqual(["list", "answer"]);
});
