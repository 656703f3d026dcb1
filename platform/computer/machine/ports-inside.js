import { connect, createServer } from "node:net";

// Runs in a computer's network namespace: connects to its ports, or listens on a free one if no port is given, and
// passes the handles to the platform over IPC.

process.on("message", (/** @type {{ id: number, port?: number }} */ { id, port }) => {
  if (port !== undefined) return connectTo(id, port, ["127.0.0.1", "::1"]);
  const server = createServer();
  // Close the server in this process: only the platform accepts connections from now on.
  server.listen(0, "127.0.0.1", () => process.send?.({ id }, server, () => server.close()));
});
process.on("disconnect", () => process.exit());

/** @type {(id: number, port: number, hosts: string[]) => void} */
function connectTo(id, port, [host, ...others]) {
  const socket = connect({ host, port });
  socket.pause();
  socket.once("connect", () => process.send?.({ id }, socket));
  socket.once("error", (error) => {
    if (others.length > 0) connectTo(id, port, others);
    else process.send?.({ id, error: error.message });
  });
}
