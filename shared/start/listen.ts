import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";

/**
 * Listens only on the loopback interface, on IPv4 and, if available, IPv6. `localhost` then works however it is
 * resolved, and no other user of this computer can listen on the address that the browser tries first. Port 0 picks a
 * free port.
 */
export async function listenOnLoopback(port: number, prepare: (server: Server) => void): Promise<LoopbackServer> {
  if (port !== 0) return listenOnBoth(port, prepare);
  const isPortTaken = (error: NodeJS.ErrnoException) => error.code === "EADDRINUSE";
  return listenOnBoth(0, prepare).catch((error) => {
    if (isPortTaken(error)) return listenOnLoopback(0, prepare);
    throw error;
  });
}

async function listenOnBoth(port: number, prepare: (server: Server) => void): Promise<LoopbackServer> {
  const first = await listenOnHost("127.0.0.1", port, prepare);
  const chosen = (first.address() as AddressInfo).port;
  const second = await listenOnHost("::1", chosen, prepare).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== "EADDRINUSE") return undefined;
    first.close();
    throw error;
  });
  const servers = second ? [first, second] : [first];
  return {
    port: chosen,
    close() {
      for (const server of servers) {
        server.close();
        server.closeAllConnections();
      }
    },
  };
}

export interface LoopbackServer {
  readonly port: number;
  close(): void;
}

function listenOnHost(host: string, port: number, prepare: (server: Server) => void): Promise<Server> {
  return new Promise((resolve, reject) => {
    const server = createServer();
    prepare(server);
    server.once("error", reject);
    server.listen(port, host, () => {
      server.off("error", reject);
      resolve(server);
    });
  });
}
