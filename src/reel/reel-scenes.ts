import type { ComponentType } from "react";
import { AgentsScene } from "./scenes/agents-scene";
import { AppsScene } from "./scenes/apps-scene";
import { AutomationsScene } from "./scenes/automations-scene";
import { ChannelsScene } from "./scenes/channels-scene";
import { HandsScene } from "./scenes/hands-scene";
import { TerminalScene } from "./scenes/terminal-scene";
import type { ReelSceneProps } from "./timeline";

export type ReelSceneId = "agents" | "apps" | "automations" | "channels" | "hands" | "terminal";

export const REEL_SCENES: Readonly<Record<ReelSceneId, ComponentType<ReelSceneProps>>> = {
  agents: AgentsScene,
  apps: AppsScene,
  automations: AutomationsScene,
  channels: ChannelsScene,
  hands: HandsScene,
  terminal: TerminalScene,
};

/** The scenes of the welcome flow, in order. */
export const DEFAULT_REEL_SCENES: readonly ReelSceneId[] = ["agents", "hands", "apps", "automations"];
