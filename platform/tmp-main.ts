import { startComputers } from "./computer/start-for-tests";
const s = await startComputers((_c, path) => {
  if (path === "/global/event") {
    let t: NodeJS.Timeout;
    return new Response(new ReadableStream({ start(c) { t = setInterval(() => c.enqueue(new TextEncoder().encode(`data: ${Date.now()}\n\n`)), 200); }, cancel() { clearInterval(t); console.log("stream cancelled"); } }), { headers: { "content-type": "text/event-stream" } });
  }
  return new Response("agent");
});
const c = s.computers.create("ada");
await c.wake();
await c.run("sleep 7777 & setsid sleep 7778 & exec python3 -m http.server 3000", { inBackground: true });
console.log(JSON.stringify({ port: s.port, id: c.id }));
process.on("SIGUSR2", () => c.sleep().then(() => console.log("slept")));
process.on("SIGTERM", () => s.stop().then(() => process.exit()));
