import { expect, test, vi } from "vitest";
import { WindowLife } from "./window-life";

test("closing the window quits, but on macOS the next request for the window starts the app anew", () => {
  const quit = vi.fn();
  const restart = vi.fn();
  const devtools = { on: vi.fn() };
  new WindowLife(devtools, { platform: "linux", quit, restart }).handleClose();
  expect(quit).toHaveBeenCalledOnce();

  const life = new WindowLife(devtools, { platform: "darwin", quit, restart });
  expect(life.reopen(["orvanebot://thread/1"])).toBe(false);
  life.handleClose();
  expect(life.reopen(["orvanebot://thread/1"])).toBe(true);
  expect(life.reopen()).toBe(false);
  expect(restart).toHaveBeenCalledExactlyOnceWith(["orvanebot://thread/1"]);
  expect(quit).toHaveBeenCalledOnce();
});
