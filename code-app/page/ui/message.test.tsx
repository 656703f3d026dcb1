// @vitest-environment happy-dom
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { AgentMessage } from "./message";

test("invisible characters reverse no name", () => {
  const html = renderToStaticMarkup(<AgentMessage text={"Open a\u202efdp.exe or `a\u202efdp.exe`"} />);
  expect(html).toContain("afdp.exe or <code>afdp.exe</code>");
});

test("while a reply streams in, the text before a list is no heading, and code has no extra line", () => {
  const reply = "Changes:\n- a:\n  - b\n  ```sh\n  ls\n  ```\n- c";
  for (let length = 1; length <= reply.length; length++) {
    const html = renderToStaticMarkup(<AgentMessage text={reply.slice(0, length)} />);
    expect(html, `after ${reply.slice(0, length)}`).not.toMatch(/<h2>|\n\s*\n<\/code>/);
  }
});
