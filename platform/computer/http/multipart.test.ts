import { expect, test } from "vitest";
import { readAll, readForm } from "./multipart";

test.each([1, 7, 4096])(
  "a form is parsed correctly wherever its chunks are split (%d bytes at a time)",
  async (length) => {
    const form = new FormData();
    form.append("path", "/workspace");
    form.append("file", new File(["\r\n--", "x".repeat(50), "\r\n-", "\r\n"], 'a "b"\n#100%.txt'));
    form.append("empty", new File([], "empty"));
    const sent = new Response(form);
    const bytes = Buffer.from(await sent.arrayBuffer());
    const pieces = async function* () {
      for (let at = 0; at < bytes.length; at += length) yield bytes.subarray(at, at + length);
    };

    const parts = [];
    for await (const { name, fileName, body } of readForm(sent.headers.get("content-type") ?? "", pieces())) {
      parts.push([name, fileName, (await readAll(body)).toString()]);
    }
    expect(parts).toEqual([
      ["path", undefined, "/workspace"],
      ["file", 'a "b"\n#100%.txt', `\r\n--${"x".repeat(50)}\r\n-\r\n`],
      ["empty", "empty", ""],
    ]);
  },
);

test("a truncated form is an error, not a short file", async () => {
  const cut = async function* () {
    yield Buffer.from('--b\r\ncontent-disposition: form-data; name="file"; filename="a"\r\n\r\nhalf');
  };
  await expect(async () => {
    for await (const { body } of readForm("multipart/form-data; boundary=b", cut())) await readAll(body);
  }).rejects.toThrow("too early");
});
