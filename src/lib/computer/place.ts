import type { MessageKey } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ComputerPlace } from "@/lib/records/computer";
import type { Task } from "@/lib/records/task";

/** Where a thread works. A bot without a computer has none in any thread. */
export function computerSurface(bot: Pick<Bot, "computer">, task?: Pick<Task, "surface">): ComputerPlace {
  if (bot.computer === "off") return "off";
  return task?.surface ?? bot.computer ?? "auto";
}

/** Whether the place is a whole computer, not a browser alone. */
export function isComputerPlace(place: ComputerPlace): place is "cloud" | "vm" | "local" {
  return place === "cloud" || place === "vm" || place === "local";
}

/** The key of the place's name. */
export function placeKey(place: ComputerPlace): MessageKey {
  return `place.${place}`;
}
