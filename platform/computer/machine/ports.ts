import { type ChildProcess, spawn } from "node:child_process";
import { Server, Socket } from "node:net";
import { z } from "zod";
import { closingHandles } from "./close-handles";
import program from "./ports-inside.js?raw";

/** The index of the IPC channel in the helper's `stdio`. */
const IPC_HANDLE = 3;

const responseSchema = z.object({ id: z.number(), error: z.string().optional() });

/** Connects to ports inside a machine's network namespace, and listens on them. */
export interface Ports {
  connect(port: number): Promise<Socket>;
  listen(): Promise<Server>;
  close(): void;
}

/** `enter` holds the `nsenter` arguments for the machine's namespaces, and `node` is the path of Node.js in there. */
export function openPorts(enter: readonly string[], node: string): Ports {
  const pendingRequests = new Map<number, (result: Socket | Server | Error) => void>();
  const servers: Server[] = [];
  let lastId = 0;
  let helper: ChildProcess | undefined;

  return {
    connect: (port) => request(Socket, { port }),
    async listen() {
      const server = await request(Server, {});
      servers.push(server);
      return server;
    },
    close() {
      helper?.kill();
      for (const server of servers) server.close();
    },
  };

  function request<Handle extends Socket | Server>(kind: new () => Handle, wanted: { port?: number }): Promise<Handle> {
    return new Promise((resolve, reject) => {
      const id = ++lastId;
      pendingRequests.set(id, (result) => (result instanceof kind ? resolve(result) : reject(result)));
      helper ??= start();
      // Without a callback, a failed send would emit an "error" event, which ends this process if nothing handles it.
      helper.send({ id, ...wanted }, (error) => error && reject(error));
    });
  }

  /** Starts the helper process. It is started lazily, because most machines never serve anything. */
  function start(): ChildProcess {
    const [file = "", ...closeHandles] = closingHandles(IPC_HANDLE);
    const started = spawn(file, [...closeHandles, "nsenter", ...enter, node, "--input-type=module", "-e", program], {
      stdio: ["ignore", "ignore", "inherit", "ipc"],
      detached: true,
      env: { PATH: process.env.PATH },
    });
    started.on("message", (message, handle) => {
      const { id, error } = responseSchema.parse(message);
      pendingRequests.get(id)?.(
        handle instanceof Socket || handle instanceof Server ? handle : new Error(error ?? "The connection was lost"),
      );
      pendingRequests.delete(id);
    });
    const end = () => {
      helper = undefined;
      for (const settle of pendingRequests.values()) settle(new Error("The computer has ended"));
      pendingRequests.clear();
    };
    started.once("exit", end);
    started.once("error", end);
    return started;
  }
}
