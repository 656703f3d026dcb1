import { readFileSync } from "node:fs";
import { connect } from "node:net";
import { testProof } from "@shared/start/process-proof";
import { chromeBridgeFile } from "@shared/this-pc/chrome-extension";
import { encodeFrame } from "./frames";

// The native messaging host of the Orvane extension. The browser starts it and communicates over stdin and stdout. It
// relays all messages between the browser and the worker, which use the same format.

const exitHost = () => process.exit(0); // The extension reconnects later.

try {
  const bridge = chromeBridgeFile.parse(JSON.parse(readFileSync(process.env.ORVANE_BRIDGE_FILE ?? "", "utf8")));
  if ((await testProof(bridge.proof)) !== "alive") exitHost();
  const worker = connect(bridge.pipe);
  worker.once("connect", () => {
    worker.write(encodeFrame({ token: bridge.token }));
    process.stdin.pipe(worker);
    worker.pipe(process.stdout);
  });
  worker.once("error", exitHost);
  worker.once("close", exitHost);
  process.stdin.once("end", exitHost);
  process.stdout.once("error", exitHost);
} catch {
  exitHost(); // The app has just quit.
}
