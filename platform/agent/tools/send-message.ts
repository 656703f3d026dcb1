import { z } from "zod";
import { defineTool } from "./tool";

/** Sends a message to another bot of the same user. */
export const sendMessage = defineTool(
  "send_message",
  z.object({ to: z.string(), text: z.string().min(1) }),
  async (input, { settings }) => {
    const name = input.to.replace(/^@/, "").toLowerCase();
    const colleague = settings.colleagues.find((other) => other.name.toLowerCase() === name);
    if (!colleague) {
      const others = settings.colleagues.map((other) => `@${other.name}`).join(", ");
      throw new Error(others ? `There is no @${input.to}, only ${others}` : "There is no other bot to tell");
    }
    const sender = `[Message from @${settings.botName}, another bot in this Orvane Zoravar workspace]`;
    await colleague.handOver(`${sender}\n${input.text}`);
    return { title: `@${colleague.name}`, output: `Handed to @${colleague.name}` };
  },
);
