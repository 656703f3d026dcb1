import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";
import { claimLinks, mayClaimLinks } from "./claim-links";
import { checkLink, deepLinkFrom } from "./deep-links";
import { linkCommand } from "./link-command";
import { buildOrvaneIdeUrl } from "./orvane-ide";
import { recipeLinkFrom } from "./recipe-link";

const bot = "1b4e28ba-2fa1-41d2-883f-0016d3cca427";
const folder = mkdtempSync(join(tmpdir(), "orvane-links-"));
writeFileSync(join(folder, "file"), "");
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ["https://example.com/a?b=c", "https://example.com/a?b=c"],
  ["HTTP://Example.com", "http://example.com/"],
  ["https://me@example.com/", undefined],
  ["ftp://example.com/", undefined],
  [`https://example.com/${"x".repeat(2048)}`, undefined],
  ["", undefined],
])("the recipe URL %.40s yields %s", (address, expected) => {
  expect(recipeLinkFrom(`orvanebot://install?url=${encodeURIComponent(address)}`)).toBe(expected);
});

test("a new-thread link is forwarded only if its folder exists", () => {
  const checkFolderLink = (path: string) =>
    checkLink(`orvanebot://new-thread?folder=${encodeURIComponent(path)}&bot=${bot}`);
  const forwarded = { link: `orvanebot://new-thread?bot=${bot}&folder=${encodeURIComponent(folder)}` };
  expect(checkFolderLink(`${folder}//x/../`)).toEqual(forwarded);
  expect(checkFolderLink(join(folder, "file"))).toEqual({ error: "folder-missing" });
  expect(checkFolderLink(join(folder, "x".repeat(300)))).toEqual({ error: "folder-missing" });
  // Checking whether such a folder exists would sign the user in to the other computer.
  for (const server of [`/${folder}`, "\\\\evil\\share", "//evil/share", "/\\evil\\share"])
    expect(checkFolderLink(server)).toEqual({ error: "invalid-folder" });
  expect(checkLink("orvanebot://thread/t1?bot=b1")).toEqual({ link: "orvanebot://thread/t1?bot=b1" });
});

test("the first deep link on the command line is used", () => {
  expect(deepLinkFrom(["--x", "https://a.b", "OrvaneBot://thread/1", "orvanebot://thread/2"])).toBe(
    "OrvaneBot://thread/1",
  );
});

test.each([
  [{ projectId: bot }, { link: `orvane-ide://open?project=${bot}` }],
  [{ projectId: bot, sessionId: bot, folder: null }, { link: `orvane-ide://open?project=${bot}&session=${bot}` }],
  [
    { projectId: bot, folder: `${folder}/` },
    { link: `orvane-ide://open?project=${bot}&folder=${encodeURIComponent(folder)}` },
  ],
  [{ projectId: bot, folder: "/" }, { reason: "folder-not-approved" }],
  [{ projectId: bot, folder: "/gone" }, { reason: "folder-missing" }],
  [{ projectId: bot, folder: "here" }, { reason: "invalid-folder" }],
  [{ projectId: bot, sessionId: bot, folder }, { reason: "invalid-request" }],
  [{ projectId: bot, sessionId: "x" }, { reason: "invalid-session" }],
  [{ projectId: "x" }, { reason: "invalid-project" }],
  ["x", { reason: "invalid-request" }],
])("a request to open the IDE is validated (%j)", (asked, expected) => {
  expect(buildOrvaneIdeUrl(asked, [folder, "/gone"])).toEqual(expected);
});

test.each([
  ["", ["orvanebot", "orvane-ide"]],
  ["Other App", ["orvanebot", "orvane-ide"]],
  ["ORVANE CODE.exe", ["orvanebot"]],
  ["orvane-ide.desktop", ["orvanebot"]],
])("where “%s” opens code links, the app claims %j", async (handler, schemes) => {
  const claim = vi.fn(async () => {});
  await claimLinks({ handlerOf: async () => handler, claim }, { hasCode: true });
  expect(claim).toHaveBeenCalledExactlyOnceWith(schemes);
});

test("only an install outside the Store claims links", () => {
  expect(mayClaimLinks("C:\\Orvane", true)).toBe(true);
  expect(mayClaimLinks("C:\\Orvane", false)).toBe(false);
  expect(mayClaimLinks("C:\\Program Files\\WindowsApps\\Orvane", true)).toBe(false);
});

test("a link that another program opens reaches the same hosted platform", () => {
  const script = join(folder, "start.cjs");
  writeFileSync(
    script,
    "const { env, argv } = process; console.log(env.ORVANE_BACKEND_URL, env.ORVANE_MOBBIN_API_SECRET, ...argv.slice(2))",
  );
  const environment = {
    ORVANE_BACKEND_URL: "https://api.example.com/v1#'a'",
    ORVANE_MOBBIN_API_SECRET: "key",
    HOME: "/",
  };
  const runLinkCommand = (from: NodeJS.ProcessEnv) => {
    const [program = "", ...words] = linkCommand({ script: [script, "--web"], dataFolder: folder, environment: from });
    return execFileSync(program, [...words, "link"], { env: {}, encoding: "utf8" }).trim();
  };
  expect(runLinkCommand(environment)).toBe("https://api.example.com/v1#'a' undefined --web -- link");
  expect(runLinkCommand({})).toBe("undefined undefined --web -- link");
});
