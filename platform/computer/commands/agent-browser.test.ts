import { afterAll, expect, test } from "vitest";
import { startComputers } from "../start-for-tests";

const SERVER = `
const form = '<title>Shop</title><form action="/added"><input name="item" placeholder="Item" value="old"><button>Add</button></form>';
require("http")
  .createServer(({ url }, response) => response.setHeader("content-type", "text/html").end(url === "/" ? form : url))
  .listen(4317, () => console.log("Listening"));
`;

const service = await startComputers();
const computer = service.computers.create("ada");
afterAll(() => service.stop());

const browse = (...commands: string[]) => computer.run(commands.map((words) => `agent-browser ${words}`).join(" && "));

test("keeps one page open between calls, until the computer sleeps", { timeout: 180_000 }, async () => {
  expect(await computer.run("ORVANE_BROWSER=/none agent-browser snapshot")).toMatchObject({
    exitCode: 1,
    output: expect.stringContaining("No browser was found"),
  });
  await computer.files.write("server.cjs", SERVER);
  await new Promise((onOutput) => computer.run("node server.cjs", { inBackground: true, onOutput }));

  expect((await browse("open localhost:4317", "snapshot")).output).toContain('[e1] textbox "Item"\n[e2] button "Add"');
  expect((await browse("fill e1 'a && b'", "click Add", "snapshot")).output).toContain("/added?item=a+%26%26+b");
  const byKeyboard = await browse("back", "hover button", "fill input tea", "press Enter", "scroll down", "snapshot");
  expect(byKeyboard.output).toContain("/added?item=tea");
  await browse("wait 1", "screenshot shots/page.png");
  expect((await computer.files.read("shots/page.png")).toString("latin1", 1, 4)).toBe("PNG");
  expect(await browse("click '#none'")).toEqual({
    exitCode: 1,
    output: "agent-browser: Nothing on the page matches #none\n",
  });

  await computer.sleep();
  await computer.wake();
  expect((await browse("snapshot")).output).toContain("about:blank");
});
