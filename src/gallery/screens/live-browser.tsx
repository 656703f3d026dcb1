import { useState } from "react";
import { Button } from "@/ui";
import { ComputerServer } from "../computers/computer-server";
import { LiveBrowserServer } from "../computers/live-browser-server";
import type { ScriptedState } from "../server/scripted-state";

let computers: ComputerServer | undefined;
let browser: LiveBrowserServer | undefined;

/** The app with the computer panel of a bot that has a browser of its own. */
export { AppWithPanel as Screen } from "../computers/app-with-panel";

export function setUpServer(state: ScriptedState): void {
  computers = new ComputerServer(state);
  browser = new LiveBrowserServer(state);
  state.bots = state.bots.map((bot) => ({ ...bot, computer: "browser" }));
  window.liveBrowserServer = browser;
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  const [isDown, setDown] = useState(false);
  const [isBroken, setBroken] = useState(false);
  function changeProfiles() {
    const browserProfiles = [...state.config.browserProfiles, { id: `profile-${Date.now()}`, name: "From elsewhere" }];
    state.config = { ...state.config, browserProfiles };
  }
  return (
    <>
      <Button onClick={() => browser?.closeStreams()}>Cut the stream</Button>
      <Button
        aria-pressed={isDown}
        onClick={() => {
          if (browser) browser.isDown = !isDown;
          setDown(!isDown);
        }}
      >
        Refuse streams
      </Button>
      <Button onClick={() => browser?.holdElsewhere()}>Control elsewhere</Button>
      <Button
        aria-pressed={isBroken}
        onClick={() => {
          browser?.breakFrames(!isBroken);
          setBroken(!isBroken);
        }}
      >
        Break the frames
      </Button>
      <Button onClick={changeProfiles}>Change the profiles elsewhere</Button>
      <Button onClick={() => computers?.toggleBusy(0)}>Work or rest</Button>
    </>
  );
}
