import { afterEach, expect, test, vi } from "vitest";
import { chooseLocalFolder } from "./choose-local-folder";

afterEach(() => vi.unstubAllGlobals());

test("a folder that is chosen for one thread is not given to a second one that asks meanwhile", async () => {
  let choose = () => {};
  const chosen = new Promise<void>((resolve) => (choose = resolve));
  const folder = { path: "/home/ada/garden" };
  // The shell answers identical requests with the result of the dialog that is already open.
  vi.stubGlobal("fetch", () => chosen.then(() => Response.json({ folder })));
  const first = chooseLocalFolder();
  const second = chooseLocalFolder();
  choose();
  expect([await first, await second]).toEqual([folder, null]);
  expect(await chooseLocalFolder()).toEqual(folder);
});
