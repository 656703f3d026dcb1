import { connect } from "node:net";

// Runs in a computer's network namespace: connects to its ports and passes the socket handles to the platform over IPC.

process.on("message", (/** @type {{ id: number, port: number }} */ { id, port }) => {
  reach(id, port, ["127.0.0.1", "::1"]);
});
process.on("disconnect", () => process.exit());

/** @type {(id: number, port: number, hosts: string[]) => void} */
function reach(id, port, [host, ...others]) {
  const socket = connect({ host, port });
  socket.pause();
  socket.once("connect", () => process.send?.({ id }, socket));
  socket.once("error", (error) => {
    if (others.length > 0) reach(id, port, others);
    else process.send?.({ id, error: error.message });
  });
}
