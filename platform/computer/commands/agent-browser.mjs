import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { text } from "node:stream/consumers";
import { fileURLToPath } from "node:url";
import { ACTIONS, USAGE } from "./browser-actions.mjs";

// The `agent-browser` command. It passes its arguments to a daemon that keeps one page open, and prints the reply.

/**
 * The daemon's socket. Its path is relative to the temporary folder, because the path of a socket may only be about 100
 * bytes long.
 */
const SOCKET =
  process.platform === "win32"
    ? `\\\\.\\pipe\\agent-browser-${createHash("sha256")
        .update(import.meta.url)
        .digest("hex")}`
    : ".agent-browser.sock";

const [name = "", ...args] = process.argv.slice(2);
const folder = process.cwd();
try {
  const action = ACTIONS.get(name);
  if (!action || args.length < action.parameters.length) throw new Error(USAGE);
  process.chdir(tmpdir());
  const socket = await connectToDaemon().catch(() => startDaemon().then(connectToDaemon));
  socket.write(`${JSON.stringify({ name, args, folder })}\n`);
  const reply = await text(socket);
  if (!reply) throw new Error("The browser has ended");
  const { output, error } = JSON.parse(reply);
  if (error) throw new Error(error);
  console.log(output);
} catch (error) {
  console.error(`agent-browser: ${error instanceof Error ? error.message : error}`);
  process.exitCode = 1;
}

async function connectToDaemon() {
  const socket = connect(SOCKET);
  await once(socket, "connect");
  return socket;
}

/** Starts the daemon in this process group, so that it ends with the computer. */
async function startDaemon() {
  const script = fileURLToPath(new URL("browser-daemon.mjs", import.meta.url));
  const daemon = spawn(process.execPath, [script, SOCKET], { stdio: ["ignore", "ignore", "ignore", "ipc"] });
  const [status] = await Promise.race([once(daemon, "message"), once(daemon, "exit")]);
  if (daemon.connected) daemon.disconnect();
  daemon.unref();
  if (status !== "ready") throw new Error(status?.error ?? "The browser did not start");
}
