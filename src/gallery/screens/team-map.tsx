import { useEffect } from "react";
import { MainScreen } from "@/frame/main-screen";
import { useAppStore, useDispatch } from "@/store";
import { fakeGroup } from "@/store/fake-records";
import { Button } from "@/ui";
import type { ScriptedState } from "../server/scripted-state";
import { type ComputerServer, registerComputerRoutes } from "../team-map/computer-server";
import { registerTeamRoutes } from "../team-map/team-server";

/** The whole app with the team map open. The app itself has no control that opens the map. */
export function Screen() {
  const dispatch = useDispatch();
  const isOpen = useAppStore(({ activeView }) => activeView === "team-map");
  useEffect(() => dispatch({ type: "showTeamMap" }), [dispatch]);
  return (
    <div className="relative min-w-0 flex-1">
      <MainScreen />
      {!isOpen && (
        <Button className="absolute right-4 bottom-4" onClick={() => dispatch({ type: "showTeamMap" })}>
          Open the team map
        </Button>
      )}
    </div>
  );
}

let computerServer: ComputerServer | undefined;

export function setUpServer(state: ScriptedState): void {
  const places: Readonly<Record<string, object>> = {
    ledger: { title: "Bookkeeper" },
    scout: { activity: "waiting-on-you" },
    forge: { section: "Studio", chiefOfStaff: true, title: "Plans the week" },
    post: { section: "Studio", title: "Writes the letters", activity: "working", busy: true },
    harbour: { section: "Studio" },
  };
  state.bots = state.bots.map((bot) => ({ ...bot, ...places[bot.id] }));
  const now = Date.now();
  const group = fakeGroup("launch", { name: "Launch", memberIds: ["forge", "harbour"] });
  registerTeamRoutes(state, [group], {
    collaborations: [{ botIds: ["forge", "harbour"], groupId: group.id, lastAt: now - 600_000 }],
    queued: [{ sourceBotId: "forge", targetBotId: "ledger", reason: "Check the prices in the new list" }],
    running: [{ sourceBotId: "forge", targetBotId: "post", groupId: group.id }],
  });
  computerServer = registerComputerRoutes();
}

export function ServerControls() {
  return (
    <>
      <Button onClick={() => computerServer?.toggleOtherViewer()}>Another viewer</Button>
      <Button onClick={() => computerServer?.toggleAccount()}>Box account</Button>
    </>
  );
}
