import { expect, test } from "vitest";
import {
  type AppConfigForm,
  appConfigToCloud,
  isAppConfig,
  normalizeAppConfig,
  splitDomains,
  validateAppConfig,
} from "./app-config";
import { parseAppLogs } from "./app-logs";
import { type DeployedApp, deploymentStateBadge, replaceBotApps, sortDeployedApps } from "./deployed-app";

const FORM = normalizeAppConfig({ slug: "site", name: "Site" });

test.each([
  { app: { enabled: "no" }, form: { enabled: true } },
  { app: { enabled: false, drift: true }, form: { enabled: false, drift: true } },
  {
    app: { env: { PORT: 80, DEBUG: true, NOTHING: null } },
    form: {
      env: [
        { key: "PORT", value: "80" },
        { key: "DEBUG", value: "true" },
        { key: "NOTHING", value: "" },
      ],
    },
  },
  { app: { env: ["PORT"], domains: ["a.example", 1] }, form: { env: [], domains: ["a.example"] } },
  { app: { source: { type: "git" } }, form: { source: { type: "git", repo: "", branch: "", rootPath: "" } } },
  { app: { source: { type: "zip", repo: "r" } }, form: { source: { type: "tar" } } },
  { app: { build: { out_dir: "a", outDir: "b" } }, form: { build: { command: "", outDir: "a" } } },
])("reads the platform's app %j", ({ app, form }) => {
  const read = normalizeAppConfig(app);
  expect(read).toMatchObject(form);
  expect(isAppConfig(read)).toBe(true);
});

test.each<[changes: Partial<AppConfigForm>, problem: string | null]>([
  [{ name: " ", env: [{ key: "", value: "" }] }, "Give the app a name."],
  [{ env: [{ key: " ", value: "" }] }, "Every environment variable needs a name."],
  [{ env: [{ key: "1A", value: "" }] }, "“1A” is not a valid"],
  [{ env: [{ key: "GRÖSSE", value: "" }] }, "not a valid"],
  [{ env: ["PORT", " PORT "].map((key) => ({ key, value: "" })) }, "“PORT” is listed twice."],
  [{ env: [{ key: "_a1", value: "" }] }, null],
])("validates %j", (changes, problem) => {
  expect(validateAppConfig({ ...FORM, ...changes })).toEqual(problem && expect.stringContaining(problem));
});

test("saving an unchanged configuration changes nothing", () => {
  const record = {
    name: "Site",
    enabled: true,
    framework: null,
    domains: ["a.example"],
    build: null,
    env: { A: " 1" },
  };
  expect(appConfigToCloud(normalizeAppConfig({ ...record, slug: "site", source: { type: "tar", url: "u" } }))).toEqual(
    record,
  );
});

test("sends empty fields as null, and no source for an uploaded folder", () => {
  const env = [{ key: " PORT ", value: " 80 " }];
  const sent = appConfigToCloud({ ...FORM, name: " Shop ", env, domains: [" a ", ""] });
  const rest = { enabled: true, framework: null };
  expect(sent).toEqual({ ...rest, name: "Shop", domains: ["a"], build: null, env: { PORT: " 80 " } });
  const git: AppConfigForm = { ...FORM, source: { type: "git", repo: "", branch: " main ", rootPath: "" } };
  expect(appConfigToCloud({ ...git, build: { command: "", outDir: "out" } })).toMatchObject({
    build: { command: null, out_dir: "out" },
    source: { type: "git", repo: null, branch: "main", root_path: null },
  });
  expect(splitDomains("a.example, b.example\na.example\n")).toEqual(["a.example", "b.example"]);
});

test.each([
  [["a", " "], [{ at: null, kind: null, text: "a" }]],
  [{ events: [{ payload: { text: "b", created: 5 }, type: "stderr" }] }, [{ at: 5, kind: "stderr", text: "b" }]],
  [{ logs: [{ message: "c", created: "soon", date: 5 }, 7, null] }, [{ at: null, kind: null, text: "c" }]],
  [{ logs: "none" }, []],
])("reads the log %j", (logs, lines) => {
  expect(parseAppLogs(logs)).toEqual(lines);
});

test("sorts by deployment, then by names, and shows unknown states", () => {
  const row = (botName: string, slug: string, deployedAt: string | null): DeployedApp => ({
    ...{ botId: botName, botName, slug, name: slug, deployedAt },
    ...{ status: "active", url: null, error: null },
  });
  const rows = [row("b", "new", null), row("b", "b", "2026-01-02"), row("a", "z", "2026-01-02"), row("a", "y", "2020")];
  const slugsOf = (apps: readonly DeployedApp[]) => apps.map(({ slug }) => slug);
  expect(slugsOf(sortDeployedApps(rows))).toEqual(["z", "b", "y", "new"]);
  const fresh = { ...row("a", "fresh", "2026-02-01") };
  expect(slugsOf(replaceBotApps(rows, { botId: "a", botName: "a", apps: [fresh] }))).toEqual(["fresh", "b", "new"]);
  expect(["", null, "paused"].map((status) => deploymentStateBadge(status).label)).toEqual([
    "Not deployed",
    "Not deployed",
    "Paused",
  ]);
});
