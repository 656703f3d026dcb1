import { expect, test } from "vitest";
import { connectThisPcPrompt } from "./connect-this-pc";

test("the question before connecting mentions the desktop only where bots can control it", () => {
  const computer = { deviceName: "Laptop", stopShortcut: "CommandOrControl+Alt+Escape" };
  const plain = connectThisPcPrompt({ ...computer, zoravarSupported: false });
  expect(plain).not.toMatch(/\n\n\n|Apps, mouse/);
  expect(plain).toContain("(Ctrl+Alt+Escape)");
  expect(connectThisPcPrompt({ ...computer, zoravarSupported: true })).toContain('With "Apps, mouse and keyboard" on');
});
