import { type Context, Hono } from "hono";
import { z } from "zod";
import { ComputerError } from "../computer-error";
import { openTerminal, type Terminal } from "../programs/terminal";
import type { BackgroundCommand } from "../thread-computer";
import type { ComputerEnv } from "./access";
import { readBody } from "./read-body";

const argument = z.string().refine((text) => !text.includes("\0"));
const newTerminal = z.object({
  cwd: argument.default("/workspace"),
  env: z.record(argument, argument).default({}),
});
const newSize = z.object({ size: z.object({ cols: z.int().min(1).max(1000), rows: z.int().min(1).max(1000) }) });

/** Routes for terminals, background commands and health. Terminal input and output use a WebSocket instead. */
export function programRoutes(): Hono<ComputerEnv> {
  const routes = new Hono<ComputerEnv>();

  routes.get("/zendrel/health", (context) => {
    const { computer, awake } = context.var;
    return context.json({ status: computer.state, terminals: awake.terminals.size, commands: awake.commands.size });
  });
  // Engines that use the user's own subscription are not available on the local platform, so none is ever signed in.
  routes.get("/zendrel/claude-auth/status", (context) => context.json({ login: { engineReady: false } }));

  routes.post("/zendrel/pty", async (context) => {
    const { cwd, env } = await readBody(context, newTerminal);
    const { computer, awake } = context.var;
    const terminal = openTerminal(awake.machine, cwd, env, () => {
      computer.resetIdleTimeout();
      computer.hooks.onUserActivity(computer);
    });
    awake.terminals.set(terminal.id, terminal);
    terminal.ended.then(() => awake.terminals.delete(terminal.id));
    return context.json(describeTerminal(terminal), 201);
  });
  routes.patch("/zendrel/pty/:terminalId", async (context) => {
    const { size } = await readBody(context, newSize);
    const terminal = terminalOf(context);
    terminal.resize(size.cols, size.rows);
    return context.json(describeTerminal(terminal));
  });
  // Also succeeds for a terminal that has ended: clients delete it anyway, and browsers log each 404 as an error.
  routes.delete("/zendrel/pty/:terminalId", (context) => {
    context.var.awake.terminals.get(context.req.param("terminalId"))?.close();
    return context.json({});
  });

  routes.get("/shell", (context) => context.json([...context.var.awake.commands.values()].map(describeCommand)));
  routes.get("/shell/:commandId", (context) => context.json(describeCommand(commandOf(context))));
  routes.get("/shell/:commandId/output", (context) => {
    const { cursor, limit } = context.req.query();
    return context.json(commandOf(context).program.output.read(Number(cursor) || 0, Number(limit) || 65_536));
  });
  routes.delete("/shell/:commandId", async (context) => {
    await commandOf(context).program.stop();
    return context.json({});
  });
  return routes;
}

function terminalOf(context: Context<ComputerEnv>): Terminal {
  const terminal = context.var.awake.terminals.get(context.req.param("terminalId") ?? "");
  if (terminal) return terminal;
  throw new ComputerError(404, "That terminal has ended");
}

function describeTerminal({ id, command, folder }: Terminal): object {
  return { id, command, cwd: folder };
}

function commandOf(context: Context<ComputerEnv>): BackgroundCommand {
  const command = context.var.awake.commands.get(context.req.param("commandId") ?? "");
  if (command) return command;
  throw new ComputerError(404, "There is no such command");
}

function describeCommand({ text, program: { id, startedAt, end } }: BackgroundCommand): object {
  const time = { started: startedAt };
  if (!end) return { id, command: text, status: "running", time };
  return { id, command: text, status: "exited", exit: end.exitCode, time: { ...time, exited: end.at } };
}
