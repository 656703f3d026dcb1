// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { dialogDocument } from "./dialog-page";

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
  const question = { kind: "folder", title: "Share a folder", accept: "Share", start: "/home/ada" } as const;
  const [, script = ""] =
    /<script>(.*)<\/script>/s.exec(dialogDocument(question, { color: "#fff", isDark: false })) ?? [];
  // biome-ignore lint/security/noGlobalEval: runs the dialog's own script, as its window does
  globalThis.eval(script);

  const path = document.querySelector("input");
  if (path) path.value = "/home/ada/garden";
  const share = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Share");
  share?.click();
  list();
  await vi.waitFor(() => expect(requests.at(-1)).toEqual(["answer", "/home/ada/garden"]));
});
