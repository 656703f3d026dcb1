import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { runSleepBlocker } from "../sleep-blocker";

const SUPPLIES = "/sys/class/power_supply";

/** Whether the computer runs on battery; false if the system does not report its power supply. */
export function isOnBattery(folder = SUPPLIES): boolean {
  try {
    const supplies = readdirSync(folder).map((name) => join(folder, name));
    const read = (supply: string, property: string) => readFileSync(join(supply, property), "utf8").trim();
    const batteries = supplies.filter((supply) => read(supply, "type") === "Battery");
    const isPluggedIn = supplies.some((supply) => !batteries.includes(supply) && read(supply, "online") === "1");
    return !isPluggedIn && batteries.some((battery) => read(battery, "status") === "Discharging");
  } catch {
    return false;
  }
}

/** Keeps the system awake until the returned function is called. The display may still turn off. */
export function preventSleep(ended: () => void): () => void {
  const options = ["--what=sleep", "--mode=block", "--who=Orvane Zoravar", "--why=Bots can work on this computer"];
  return runSleepBlocker("systemd-inhibit", [...options, "cat"], ended);
}
