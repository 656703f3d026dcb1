import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { expect, test, vi } from "vitest";
import { type WebSocket, WebSocketServer } from "ws";
import { Tunnel } from "./tunnel-client";

const network = vi.hoisted(() => ({ address: "" }));
vi.mock("node:os", () => ({ networkInterfaces: () => ({ wifi: [{ address: network.address }] }) }));

test.each([
  { event: "the computer has joined another network", address: "10.0.0.2", sleepMs: 0 },
  { event: "the computer has woken from sleep", address: "127.0.0.1", sleepMs: 60_000 },
])("connects again at once, and sends again what was lost, when $event", async ({ address, sleepMs }) => {
  network.address = "127.0.0.1";
  const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  await once(server, "listening");
  const sockets: WebSocket[] = [];
  const received: string[] = [];
  server.on("connection", (socket) => {
    sockets.push(socket);
    socket.on("message", (data) => received.push(JSON.parse(String(data)).id ?? "hello"));
    socket.send('{"type":"welcome","deviceName":"Desk"}');
  });
  const states: string[] = [];
  const tunnel = new Tunnel({
    pairing: { tunnelId: "t", token: "secret", apiUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}` },
    receive() {},
    report: (state) => states.push(state),
  });
  await vi.waitFor(() => expect(states).toEqual(["connecting", "connected"]));
  tunnel.respond({ type: "result", id: "confirmed", result: "" });
  await vi.waitFor(() => expect(received).toEqual(["hello", "confirmed"]));
  sockets[0]?.ping(); // its pong follows those of the tunnel
  await once(sockets[0] as WebSocket, "pong");
  sockets[0]?.pause(); // from now on, the connection is dead
  tunnel.respond({ type: "result", id: "lost", result: "" });
  network.address = address;
  vi.spyOn(Date, "now").mockReturnValue(Date.now() + sleepMs);
  const expected = ["connecting", "connected", "offline", "connecting", "connected"];
  await vi.waitFor(() => expect(states).toEqual(expected), 5000);
  vi.restoreAllMocks();
  await vi.waitFor(() => expect(received).toEqual(["hello", "confirmed", "hello", "lost"]));
  tunnel.close();
  for (const socket of sockets) socket.terminate();
  server.close();
});
