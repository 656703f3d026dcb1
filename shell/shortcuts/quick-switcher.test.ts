import { expect, test, vi } from "vitest";
import { registerQuickSwitcher } from "./quick-switcher";

test("takes the next chord if the system does not respond to the first", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const register = vi.fn(async () => () => {});
  register.mockRejectedValueOnce(new Error("The X server did not respond"));
  await registerQuickSwitcher({ register }, () => {});
  expect(register.mock.calls).toEqual([
    ["Control+Alt+Space", expect.any(Function)],
    ["Control+Shift+Space", expect.any(Function)],
  ]);
});
