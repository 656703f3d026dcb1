/** The WebSocket client for callers of `DaemonClient` on Node.js. */
export { WebSocket } from "ws";
