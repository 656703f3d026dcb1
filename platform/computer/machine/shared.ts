import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { connect, createServer } from "node:net";
import { delimiter, dirname, join } from "node:path";
import { installCommands } from "../commands/install-commands";
import { parsePath } from "../files/paths";
import type { Machine } from "./machine";
import { sendSignal } from "./signal";
import watchScript from "./watch.sh?raw";

/**
 * Starts a machine for systems without namespaces: programs run in the computer's folder, without a sandbox or limits.
 * A watcher process kills them when this process ends, even after a crash. Windows has no watcher, so there only `stop`
 * does.
 */
export async function startSharedMachine(folder: string, platformPort: number): Promise<Machine> {
  const isWindows = process.platform === "win32";
  const commands = installCommands(folder);
  const groups = new Set<number>();
  const watcher = isWindows
    ? undefined
    : spawn("/bin/sh", ["-c", watchScript], { stdio: ["pipe", "ignore", "ignore"], detached: true });
  const watcherEnded = watcher && once(watcher, "exit");
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });

  return {
    ended,
    launch: ([file = "", ...args], inside, environment, secrets) => ({
      file,
      args,
      cwd: join(folder, ...parsePath(inside)),
      env: {
        ...process.env,
        ...secrets,
        PATH: [dirname(process.execPath), commands, process.env.PATH].join(delimiter),
        HOME: join(folder, "home"),
        TMPDIR: join(folder, "tmp"),
        ...environment,
      },
    }),
    adopt(pid) {
      for (const group of groups) if (!sendSignal(isWindows ? group : -group, 0)) untrackGroup(group);
      groups.add(pid);
      watcher?.stdin.write(`+ ${pid}\n`);
    },
    onLimitExceeded: () => () => {},
    async connect(port) {
      // Reject the platform's own port, because its preview would request itself endlessly.
      if (port === platformPort) throw new Error(`Port ${port} is the platform's own`);
      const socket = connect({ port, host: "localhost" });
      await once(socket, "connect");
      return socket;
    },
    async listen() {
      const server = createServer().listen(0, "127.0.0.1");
      await once(server, "listening");
      ended.then(() => server.close());
      return server;
    },
    async stop() {
      if (isWindows) for (const group of groups) spawnSync("taskkill", ["/pid", String(group), "/t", "/f"]);
      watcher?.stdin.end();
      await watcherEnded;
      end();
    },
  };

  function untrackGroup(group: number): void {
    groups.delete(group);
    watcher?.stdin.write(`- ${group}\n`);
  }
}
