import { type AddressInfo, createServer } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";

test("an X server that can't be reached or does not respond neither prevents nor blocks an action", async () => {
  onTestFinished(() => void vi.unstubAllEnvs());
  const silentServer = createServer();
  await new Promise<void>((resolve) => silentServer.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void silentServer.close());
  const { port } = silentServer.address() as AddressInfo;
  for (const name of ["wayland-0", `127.0.0.1:${port - 6000}`]) {
    vi.stubEnv("DISPLAY", name);
    vi.resetModules(); // the module keeps its connection
    const { keepFocus } = await import("./keep-focus");
    const startedAt = Date.now();
    expect(await keepFocus(async () => "clicked")).toBe("clicked");
    expect(Date.now() - startedAt).toBeLessThan(5000);
  }
});
