import { mkdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { writeFileAtomically } from "@shared/files/atomic-write";
import { z } from "zod";
import { resolveHavrelHome } from "../../daemon/control";

const settingsSchema = z.object({ keepRunningAfterQuit: z.boolean() });

const settingsFile = () => join(resolveHavrelHome(), "settings.json");

export const settingsStore = {
  read(): z.infer<typeof settingsSchema> {
    try {
      return settingsSchema.parse(JSON.parse(readFileSync(settingsFile(), "utf8")));
    } catch {
      return { keepRunningAfterQuit: false };
    }
  },
  write(settings: unknown): void {
    mkdirSync(resolveHavrelHome(), { recursive: true, mode: 0o700 });
    writeFileAtomically(settingsFile(), JSON.stringify(settingsSchema.parse(settings)));
  },
};
