import { afterEach, expect, test, vi } from "vitest";
import { listMicrophones } from "./microphones";

afterEach(() => vi.unstubAllGlobals());

test("microphones are listed even if the browser may not name them", async () => {
  const inputs = ["default", "usb", "built-in"].map((deviceId) => ({ deviceId, kind: "audioinput", label: "" }));
  const getUserMedia = vi.fn(() => Promise.reject(new DOMException("", "NotAllowedError")));
  vi.stubGlobal("navigator", { mediaDevices: { enumerateDevices: async () => inputs, getUserMedia } });
  expect(await listMicrophones()).toEqual([
    { deviceId: "usb", label: "Microphone 1" },
    { deviceId: "built-in", label: "Microphone 2" },
  ]);
  expect(getUserMedia).toHaveBeenCalledOnce();
});
