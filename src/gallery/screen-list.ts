import type { ComponentType } from "react";
import type { ScriptedState } from "./server/scripted-state";

/** The exports of a file in `screens/`. */
interface ScreenModule {
  readonly Screen: ComponentType;
  /**
   * Runs once before the first render: seeds the server's state and registers the screen's own routes, which take
   * precedence over the default ones.
   */
  readonly setUpServer?: (state: ScriptedState) => void;
  /**
   * Toolbar controls that simulate external events, such as completing a sign-in. Not rendered if the page's URL has an
   * `api` parameter, which sends the requests to another server.
   */
  readonly ServerControls?: ComponentType<{ readonly state: ScriptedState }>;
}

interface ScreenEntry {
  /** The screen's name, which is the value of `?screen=`. */
  readonly name: string;
  readonly title: string;
  readonly load: () => Promise<ScreenModule>;
}

export const SCREENS: readonly ScreenEntry[] = [
  { name: "welcome", title: "Welcome", load: () => import("./screens/welcome") },
  { name: "plush", title: "Plush", load: () => import("./screens/plush") },
  { name: "reel", title: "Reel", load: () => import("./screens/reel") },
  { name: "sidebar", title: "Sidebar", load: () => import("./screens/sidebar") },
  { name: "model-picker", title: "Model picker", load: () => import("./screens/model-picker") },
  { name: "bot-settings", title: "Bot settings", load: () => import("./screens/bot-settings") },
  { name: "connected-apps", title: "Connected apps", load: () => import("./screens/connected-apps") },
  { name: "mcp-servers", title: "MCP servers", load: () => import("./screens/mcp-servers") },
  { name: "engines", title: "Engines", load: () => import("./screens/engines") },
  { name: "engines-step", title: "Engines in the welcome", load: () => import("./screens/engines-step") },
  { name: "provider-keys", title: "Provider keys", load: () => import("./screens/provider-keys") },
  { name: "voice-settings", title: "Voice settings", load: () => import("./screens/voice-settings") },
  { name: "remote-bot", title: "Remote bot settings", load: () => import("./screens/remote-bot") },
  { name: "hidden-bot-cards", title: "Hidden bot cards", load: () => import("./screens/hidden-bot-cards") },
  { name: "no-engines", title: "No engines", load: () => import("./screens/no-engines") },
  { name: "live-desktop", title: "Live desktop", load: () => import("./screens/live-desktop") },
  { name: "file-previews", title: "File previews", load: () => import("./screens/file-previews") },
  { name: "webhooks", title: "Webhooks", load: () => import("./screens/webhooks") },
  { name: "calls-and-goals", title: "Calls and team goals", load: () => import("./screens/calls-and-goals") },
  { name: "hands-free-call", title: "Hands-free call", load: () => import("./screens/hands-free-call") },
  {
    name: "hands-free-group-call",
    title: "Hands-free group call",
    load: () => import("./screens/hands-free-group-call"),
  },
  { name: "this-pc", title: "This PC", load: () => import("./screens/this-pc") },
  { name: "computer-screens", title: "Computer screens", load: () => import("./screens/computer-screens") },
  { name: "live-browser", title: "Live browser", load: () => import("./screens/live-browser") },
  { name: "android", title: "Android", load: () => import("./screens/android") },
  { name: "two-desktops", title: "Two desktops", load: () => import("./screens/two-desktops") },
  { name: "remote-aside", title: "Remote aside", load: () => import("./screens/remote-aside") },
  { name: "code-remote", title: "Code remote", load: () => import("./screens/code-remote") },
  { name: "device-pairing", title: "Device pairing", load: () => import("./screens/device-pairing") },
  { name: "remote-access", title: "Remote access", load: () => import("./screens/remote-access") },
  {
    name: "connected-workspaces",
    title: "Connected workspaces",
    load: () => import("./screens/connected-workspaces"),
  },
  { name: "computers", title: "Computers", load: () => import("./screens/computers") },
  { name: "workspaces", title: "Workspaces", load: () => import("./screens/workspaces") },
  { name: "organization", title: "Organisation", load: () => import("./screens/organization") },
  { name: "backups", title: "Backups", load: () => import("./screens/backups") },
  { name: "company-backups", title: "Company backups", load: () => import("./screens/company-backups") },
  { name: "budget", title: "Usage and budget", load: () => import("./screens/budget") },
  { name: "custom-domain", title: "Custom domain", load: () => import("./screens/custom-domain") },
  { name: "direct-group", title: "Direct group", load: () => import("./screens/direct-group") },
  { name: "inspector", title: "Inspector", load: () => import("./screens/inspector") },
  { name: "project-scout", title: "Project scout", load: () => import("./screens/project-scout") },
  { name: "team-map", title: "Team map", load: () => import("./screens/team-map") },
  { name: "access-cards", title: "Access cards", load: () => import("./screens/access-cards") },
];
