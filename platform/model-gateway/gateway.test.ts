import { afterAll, beforeAll, expect, test } from "vitest";
import { startComputers, type TestedComputers } from "../computer/start-for-tests";

let service: TestedComputers;
beforeAll(async () => {
  service = await startComputers();
});
afterAll(() => service.stop());

const PIXEL = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

const ASK = `
const content = [{ type: "text", text: "?" }, { type: "image_url", image_url: { url: "data:image/png;base64,${PIXEL}" } }];
const response = await fetch(process.env.ZENDREL_LLM_PROXY_URL + "/chat/completions", {
  method: "POST",
  headers: { "content-type": "application/json" },
  body: JSON.stringify({ model: "auto", messages: [{ role: "user", content }] }),
});
console.log((await response.json()).choices[0].message.content);
`;

const SEND_MUCH = `
const body = Buffer.alloc(40_000_000, " ");
const headers = { "content-type": "application/json" };
const response = await fetch(process.env.ZENDREL_LLM_PROXY_URL + "/chat/completions", { method: "POST", headers, body });
console.log(response.status);
`;

test("a program on a computer learns a picture's type and size, also after the computer has slept", {
  timeout: 60_000,
}, async () => {
  const computer = service.computers.create("ada");
  await computer.files.write("ask.mjs", ASK);
  expect((await computer.run('echo "<$ZENDREL_LLM_PROXY_URL>"')).output).toBe("<>\n");
  await computer.files.write("/workspace/.orvane/see.py", "");
  for (const _ of ["first", "second"]) {
    const { output } = await computer.run("node ask.mjs");
    expect(output).toContain("The picture is a PNG of 1 × 1 pixels.");
    expect(output).toContain("can't see");
    await computer.sleep();
    await computer.wake();
  }
  // The gateway must limit the body, because it is held in the platform's memory, not in the computer's.
  await computer.files.write("send-much.mjs", SEND_MUCH);
  expect((await computer.run("node send-much.mjs")).output).toBe("413\n");
});
