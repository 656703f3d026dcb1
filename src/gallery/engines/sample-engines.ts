import type { EngineInstance } from "@/lib/records/engine-instance";
import { SAMPLE_ENGINE } from "../server/scripted-state";

const GUIDE = "https://example.com/setup-guide";

/** Sample engines for each way of installing, updating and signing in. The commands are never run. */
export const SAMPLE_ENGINES: readonly EngineInstance[] = [
  SAMPLE_ENGINE,
  engine("claude", "claudeAgent", "Claude", {
    snapshot: {
      state: "available",
      authenticated: true,
      version: "2.1.4 (Claude Code)",
      account: { email: "mara@example.com", organization: "Acme" },
      update: { title: "Update available", message: "Version 2.2.0 is out.", command: "./sample-update claude" },
    },
    authentication: { method: "paste-code", signOut: true },
    claudeAccount: { isDefault: true, signInCommand: "./sample-sign-in claude" },
    install: { server: true },
    cli: "/opt/claude/bin/claude",
    cliCandidates: ["/opt/claude/bin/claude", "/usr/local/bin/claude"],
  }),
  engine("claude-work", "claudeAgent", "Work", {
    snapshot: { state: "available", authenticated: false, version: "2.1.4 (Claude Code)" },
    authentication: { method: "paste-code", signOut: true },
    claudeAccount: {
      configDir: "/home/mara/.claude-work",
      signInShell: "powershell",
      signInCommand: "./sample-sign-in claude --config /home/mara/.claude-work",
    },
    install: { server: true },
  }),
  // This id needs encoding in URLs.
  engine("claude/qa#1", "claudeAgent", "Quality", {
    snapshot: { state: "available", authenticated: true, version: "2.1.4", account: { method: "api-key" } },
    authentication: { method: "paste-code", signOut: true },
    claudeAccount: { configDir: "/home/mara/.claude-qa", signInCommand: "./sample-sign-in claude --config qa" },
    install: { server: true },
  }),
  engine("codex", "codex", "Codex", {
    snapshot: { state: "unavailable", reason: "The codex program was not found." },
    authentication: { method: "device-code", signOut: true },
    install: { server: true, needsNode: true, command: onEveryPlatform("./sample-install codex"), docsUrl: GUIDE },
  }),
  engine("antigravity", "antigravityAgent", "Antigravity", {
    snapshot: { state: "unavailable" },
    install: { managed: { label: "Install Antigravity", downloadBytes: 120_000_000 } },
  }),
  engine("grok", "grokAgent", "Grok", {
    snapshot: { state: "unavailable" },
    install: {
      command: onEveryPlatform("./sample-install grok"),
      signInCommand: "./sample-sign-in grok",
      needsNode: true,
      docsUrl: GUIDE,
    },
  }),
  engine("kimi", "kimiAgent", "Kimi", { snapshot: { state: "unavailable" }, install: { docsUrl: GUIDE } }),
  engine("cursor", "cursorAgent", "Cursor", { snapshot: { state: "unavailable" } }),
  engine("pi", "piAgent", "Pi", {
    access: "custom",
    snapshot: { state: "unavailable" },
    install: { command: onEveryPlatform("./sample-install pi") },
  }),
  engine("opencode", "opencodeGo", "OpenCode", {
    snapshot: {
      state: "available",
      version: "1.4.0",
      update: { title: "Update available", message: "Version 1.5.0 is out.", command: "./sample-update opencode" },
    },
    install: { command: onEveryPlatform("./sample-install opencode") },
  }),
  engine("hermes", "hermesAgent", "Hermes", {
    access: "custom",
    snapshot: {
      state: "available",
      version: "0.9.2",
      warning: { title: "Little memory", message: "Large models may be slow on this computer." },
    },
  }),
  engine("company", "codex", "Codex (Acme)", {
    snapshot: { state: "available", authenticated: false },
    readOnly: true,
  }),
];

function engine(
  instanceId: string,
  driverKind: string,
  displayName: string,
  fields: Pick<EngineInstance, "snapshot"> & Partial<EngineInstance>,
): EngineInstance {
  const cliDefault = driverKind.replace("Agent", "");
  return { ...SAMPLE_ENGINE, instanceId, driverKind, displayName, cliDefault, ...fields };
}

function onEveryPlatform(command: string) {
  return { darwin: command, win32: command, linux: command };
}
