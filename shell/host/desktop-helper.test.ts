import { expect, test, vi } from "vitest";
import { parseAccelerator } from "./accelerator";
import { DesktopHelper } from "./desktop-helper";
import { macHotKey } from "./mac/mac-hot-key";
import { windowsHotKey } from "./windows/windows-hot-key";

test.each([
  ["Control+Alt+Space", { key: 49, modifiers: 0x1800 }, { key: 0x20, modifiers: 0x4003 }],
  ["Control+Alt+K", { key: 40, modifiers: 0x1800 }, { key: 0x4b, modifiers: 0x4003 }],
  ["CommandOrControl+Shift+Escape", { key: 53, modifiers: 0x300 }, { key: 0x1b, modifiers: 0x4006 }],
  ["Super+M", { key: 46, modifiers: 0x100 }, { key: 0x4d, modifiers: 0x4008 }],
  ["Alt+F11", { key: 103, modifiers: 0x800 }, { key: 0x7a, modifiers: 0x4001 }],
  ["Control+Nonsense", undefined, undefined],
])("%s in the codes of macOS and Windows", (accelerator, onMac, onWindows) => {
  expect(macHotKey(parseAccelerator(accelerator, "darwin"))).toEqual(onMac);
  expect(windowsHotKey(parseAccelerator(accelerator, "win32"))).toEqual(onWindows);
});

/** A helper that confirms each chord except key 9, reports one press of it, and exits at the first release. */
const HELPER = `require("node:readline").createInterface({ input: process.stdin }).on("line", (line) => {
  const { id, kind, key } = JSON.parse(line);
  if (kind === "releaseHotKey") process.exit();
  console.log("a notice");
  console.log(JSON.stringify({ kind: "done", id, isDone: key !== 9 }));
  console.log(JSON.stringify({ kind: "activated", id }));
});`;

test("a helper's hot key calls its listener, and a helper that has ended grants nothing", async () => {
  const helper = new DesktopHelper(process.execPath, ["-e", HELPER]);
  const pressed = vi.fn();
  const chord = { modifiers: 0, key: 8 };
  expect(await helper.grabHotKey({ ...chord, key: 9 }, () => {})).toBeUndefined();
  const release = await helper.grabHotKey(chord, pressed);
  await vi.waitFor(() => expect(pressed).toHaveBeenCalledOnce());
  release?.();
  await helper.ended;
  expect(await helper.grabHotKey(chord, pressed)).toBeUndefined();
  const missing = new DesktopHelper("/no/such/program", []);
  expect(await missing.grabHotKey(chord, pressed)).toBeUndefined();
});
