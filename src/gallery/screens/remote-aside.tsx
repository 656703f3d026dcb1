import { ComputerServer } from "../computers/computer-server";
import { installRemoteClient } from "../computers/remote-client";
import { ScriptedDesktop } from "../computers/scripted-desktop";
import type { ScriptedState } from "../server/scripted-state";

/** The whole app as the remote client of another host, with the bot's computer panel open. */
export { AppWithPanel as Screen } from "../computers/app-with-panel";

export function setUpServer(state: ScriptedState): void {
  new ComputerServer(state);
  const botId = state.bots[0]?.id ?? "";
  const now = Date.now();
  state.routines = [
    {
      id: "report",
      name: "Morning report",
      enabled: true,
      schedule: { type: "daily", time: "09:30", weekdays: [1, 2, 3, 4, 5] },
      prompt: "Write the report",
      target: "bot",
      botId,
      runOn: "cloud",
      durationMinutes: 30,
      rememberLastRun: false,
      nextRunAt: now + 86_400_000,
      createdAt: now,
      updatedAt: now,
    },
  ];
  installRemoteClient(new ScriptedDesktop());
}
