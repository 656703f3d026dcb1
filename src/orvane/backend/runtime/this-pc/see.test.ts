import { execFile, spawnSync } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { json } from "node:stream/consumers";
import { fileURLToPath } from "node:url";
import { afterAll, expect, test } from "vitest";

/** Whether this machine has Python. The threads' computers always have it. */
const hasPython = spawnSync("python3", ["--version"]).status === 0;
const SCRIPT = fileURLToPath(new URL("see.py", import.meta.url));
const folder = mkdtempSync(join(tmpdir(), "see-"));
const requests: { model: string; text: string; url: string }[] = [];
/** The error status that the fake service returns for each model. Models without an entry describe the image. */
let refused: Record<string, number> = {};

const gateway = createServer(async (request, response) => {
  const { model, messages } = (await json(request)) as {
    model: string;
    messages: { content: [{ text: string }, { image_url: { url: string } }] }[];
  };
  const [text, picture] = messages[0]?.content ?? [{ text: "" }, { image_url: { url: "" } }];
  requests.push({ model, text: text.text, url: picture.image_url.url });
  const status = refused[model] ?? 200;
  response.writeHead(status, { "content-type": "application/json" });
  response.end(status === 200 ? JSON.stringify({ choices: [{ message: { content: "A tëa pot" } }] }) : "No such model");
}).listen(0, "127.0.0.1");
await once(gateway, "listening");
afterAll(() => {
  gateway.close();
  rmSync(folder, { recursive: true });
});

const png = Buffer.from("89504e470d0a1a0a0000000d49484452000002800000012c", "hex");
const jpeg = Buffer.from("ffd8ffe00004abcdffc0001108012c0280", "hex");

function runSeeCommand(picture: Buffer, settings: Record<string, string> = {}, ...question: string[]) {
  const path = join(folder, "picture");
  writeFileSync(path, picture);
  const address = `http://127.0.0.1:${(gateway.address() as AddressInfo).port}/`;
  const env = { PATH: process.env.PATH, HOME: folder, ZENDREL_LLM_PROXY_URL: address, ...settings };
  return new Promise<string>((resolve) => {
    execFile("python3", [SCRIPT, path, ...question], { env }, (_error, stdout, stderr) =>
      resolve((stdout || stderr).trim()),
    );
  });
}

test.skipIf(!hasPython).each([
  { format: "PNG", picture: png, size: "640 x 300", mime: "image/png" },
  { format: "JPEG", picture: jpeg, size: "640 x 300", mime: "image/jpeg" },
  { format: "unknown", picture: Buffer.from("GIF89a"), size: "? x ?", mime: "image/jpeg" },
])("a picture of the format $format is described with its size", async ({ picture, size, mime }) => {
  refused = {};
  expect(await runSeeCommand(picture, {}, "What", "brand?")).toBe("A tëa pot");
  const { text, url } = requests.at(-1) ?? { text: "", url: "" };
  expect(text).toContain(size);
  expect(text).toMatch(/\n\nAnswer this specifically: What brand\?$/);
  expect(url).toBe(`data:${mime};base64,${picture.toString("base64")}`);
});

test.skipIf(!hasPython)(
  "the gateway chooses the model if the usual one is missing, but not in place of a chosen one",
  async () => {
    refused = { "gemini-3.8-flash": 404, mine: 404 };
    expect(await runSeeCommand(png)).toBe("A tëa pot");
    expect(requests.at(-1)?.model).toBe("auto");
    expect(await runSeeCommand(png, { SEE_MODEL: "mine" })).toBe("see: vision request failed (404): No such model");
    expect(await runSeeCommand(png, { ZENDREL_LLM_PROXY_URL: "" })).toBe(
      "see: no gateway credentials found in this sandbox",
    );
  },
);
