import type { MessageKey } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ComputerPlace } from "@/lib/records/computer";
import type { Task } from "@/lib/records/task";

/** Where a thread runs. A bot whose computer is "off" overrides the thread's choice. */
export function computerSurface(bot: Pick<Bot, "computer">, task?: Pick<Task, "surface">): ComputerPlace {
  if (bot.computer === "off") return "off";
  return task?.surface ?? bot.computer ?? "auto";
}

/** Whether the place is a full computer rather than just a browser. */
export function isComputerPlace(place: ComputerPlace): place is "cloud" | "vm" | "local" {
  return place === "cloud" || place === "vm" || place === "local";
}

/** The message key of the place's label. */
export function placeKey(place: ComputerPlace): MessageKey {
  return `place.${place}`;
}
