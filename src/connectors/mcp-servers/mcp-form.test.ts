import { expect, test } from "vitest";
import { buildMcpServerBody, EMPTY_MCP_FORM, mcpServerToForm, parseMcpEnvLines, parseMcpHeaderLines } from "./mcp-form";
import type { McpServer } from "./mcp-server";

const COMMAND: McpServer = { name: "files", enabled: true, command: "npx", args: ["-y", "a b"], envKeys: ["A", "B"] };
const REMOTE: McpServer = { name: "docs", enabled: true, type: "sse", url: "https://a.example", headerKeys: ["X-Key"] };

test("lines become values by name, and an empty value keeps a saved one", () => {
  expect(parseMcpEnvLines("\r\n A = b=c \r\na=\n__proto__=1\nSAVED=", ["SAVED", "A"])).toEqual(
    Object.fromEntries<string | true>([
      ["A", " b=c"],
      ["a", ""],
      ["__proto__", "1"],
      ["SAVED", true],
    ]),
  );
  const longest = "x".repeat(128);
  expect(parseMcpHeaderLines(`Url:  https://a.example:1 \nurl:\n${longest}: 1`, ["Url"])).toEqual({
    Url: "https://a.example:1",
    url: "",
    [longest]: "1",
  });
});

test.each([
  [parseMcpEnvLines, " =a ", "Use KEY=value for “=a”."],
  [parseMcpEnvLines, "A=1\nb", "Use KEY=value for “b”."],
  [parseMcpEnvLines, "1A=b", "“1A” is not a valid environment variable."],
  [parseMcpEnvLines, "A=1\nA =2", "“A” is listed more than once."],
  [parseMcpHeaderLines, "Authorization", "Use Name: value for “Authorization”."],
  [parseMcpHeaderLines, "a b: c", "“a b” is not a valid header name."],
  [parseMcpHeaderLines, `${"x".repeat(129)}: 1`, "is not a valid header name."],
  [parseMcpHeaderLines, "A: 1\nA: 2", "“A” is listed more than once."],
])("%o rejects %j", (parse, text, reason) => {
  expect(() => parse(text)).toThrow(reason);
});

test("the form of a listed server keeps its secrets when it is saved, which a new server has none of", () => {
  const ofCommand = mcpServerToForm(COMMAND);
  expect(buildMcpServerBody(ofCommand, COMMAND)).toEqual({
    command: "npx",
    args: ["-y", "a b"],
    env: { A: true, B: true },
  });
  expect(buildMcpServerBody(ofCommand)).toMatchObject({ env: { A: "", B: "" } });
  const ofRemote = mcpServerToForm(REMOTE);
  expect(buildMcpServerBody(ofRemote, REMOTE)).toEqual({ type: "sse", url: REMOTE.url, headers: { "X-Key": true } });
});

test("a server needs a name and a command or a web address", () => {
  const remote = { ...EMPTY_MCP_FORM, transport: "remote", name: "a", url: " HTTPS://a.example " } as const;
  expect(buildMcpServerBody(remote)).toMatchObject({ url: "HTTPS://a.example" });
  const incomplete = [
    { ...remote, name: " " },
    { ...remote, url: "ftp://a.example" },
  ];
  for (const form of incomplete) expect(() => buildMcpServerBody(form)).toThrow("Add a server name and a full http://");
  expect(() => buildMcpServerBody({ ...EMPTY_MCP_FORM, name: "a", command: " " })).toThrow("executable command");
});
