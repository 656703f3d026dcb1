import { XDisplay } from "@shared/linux/x-display";
import { pageObservation, parseTarget } from "@shared/this-pc/page-observation";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { serveTestPages, type TestSite } from "../worker/browser/pages-for-tests";
import { createToolSets } from "../worker/tool-sets";
import { type TestedTools, testTools } from "../worker/tools/context-for-tests";
import { canRunSession, openSession, type Session } from "./session";

describe.skipIf(!canRunSession)("a bot's browser beside another program", () => {
  let session: Session;
  let site: TestSite;
  let tools: TestedTools;

  beforeAll(async () => {
    session = await openSession();
    vi.stubEnv("DISPLAY", session.environment.DISPLAY ?? process.env.DISPLAY);
    site = await serveTestPages();
    tools = testTools();
    tools.use(...createToolSets(tools.context));
  });
  afterAll(async () => {
    await tools?.stop();
    site?.stop();
    vi.unstubAllEnvs();
    session?.stop();
  });

  test("leaves the focus to the program in which the user types while a bot starts its browser, clicks and opens tabs", async () => {
    const display = (await XDisplay.open())!;
    const program = display.client.AllocID();
    display.client.CreateWindow(program, display.root, 0, 0, 300, 200, 0);
    await display.mapWindow(program);
    await display.activate(program);
    const hasFocus = async () => (await display.activeWindow()) === program;
    await expect.poll(hasFocus).toBe(true);

    const form = pageObservation.parse(await tools.call("browser_open", { url: `${site.address}/form` }));
    await expect.poll(hasFocus).toBe(true);
    const field = form.targets.flatMap((line) => parseTarget(line) ?? []).find(({ label }) => label === "Full name");
    await tools.call("browser_act", { observationId: form.observationId, ref: field?.ref, action: "click" });
    await expect.poll(hasFocus).toBe(true);
    await tools.call("browser_open", { url: `${site.address}/list`, newTab: true });
    await expect.poll(hasFocus).toBe(true);
  });
});
