import { useState } from "react";
import { IdeRemoteDialog, useIdePendingApprovals } from "@/code-remote";
import { Badge, Button } from "@/ui";
import { ScriptedCodeApp, type Trouble } from "../code-remote/scripted-code-app";

declare global {
  interface Window {
    /** The simulated computer of the remote control, for control by end-to-end tests. */
    scriptedCodeApp?: ScriptedCodeApp;
  }
}

const codeApp = new ScriptedCodeApp();

/** The phone's remote control for Orvane Code, as opened from the phone's home screen. */
export function Screen() {
  const [isOpen, setOpen] = useState(true);
  const [link, setLink] = useState<string>();
  const approvals = useIdePendingApprovals(isOpen);
  return (
    <main className="flex flex-1 flex-col items-start gap-3 p-4">
      <h1 className="font-semibold text-xl">Home</h1>
      <Button onClick={() => setOpen(true)}>
        Orvane Code {approvals > 0 && <Badge label={`${approvals} waiting`}>{approvals}</Badge>}
      </Button>
      <Button
        onClick={() => {
          setLink(sampleLink());
          setOpen(true);
        }}
      >
        Scan a pairing code
      </Button>
      <IdeRemoteDialog
        open={isOpen}
        pairingLink={link}
        onPaired={() => setLink(undefined)}
        onClose={() => {
          setOpen(false);
          setLink(undefined);
        }}
      />
    </main>
  );
}

export function setUpServer(): void {
  codeApp.registerRoutes();
  window.scriptedCodeApp = codeApp;
}

export function ServerControls() {
  const causeTrouble = (trouble?: Trouble) => () => {
    codeApp.trouble = trouble;
    codeApp.silentMs = 0;
  };
  return (
    <>
      <Button onClick={causeTrouble()}>Works</Button>
      <Button onClick={causeTrouble("offline")}>Offline</Button>
      <Button onClick={causeTrouble("new code")}>New code</Button>
      <Button onClick={causeTrouble("nothing yet")}>Nothing yet</Button>
      <Button onClick={causeTrouble("broken")}>Broken records</Button>
      <Button onClick={() => (codeApp.silentMs = 240_000)}>Silent</Button>
    </>
  );
}

let scans = 0;

function sampleLink(): string {
  scans += 1;
  const psk = String(scans).padStart(43, "0");
  return `orvanebot://ide-pair?v=1&tunnel=sample&psk=${psk}&root=%2Fremote&name=Studio+PC&api=https%3A%2F%2Fexample.com`;
}
