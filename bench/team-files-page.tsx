import { readTeamFile } from "@/team-library/files/read-team-file";
import { backupWith } from "./team-backup";

/** Validates a backup of this size in bytes. Returns the page's longest pause as a fraction of the total time. */
export type CheckBackup = (bytes: number) => Promise<number>;

declare global {
  var checkBackup: CheckBackup;
}

const MESSAGE_BYTES = 10_000;

globalThis.checkBackup = async (bytes) => {
  const backup = backupWith(Math.floor(bytes / MESSAGE_BYTES), "x".repeat(MESSAGE_BYTES - 200));
  const file = new File([JSON.stringify(backup)], "team.json");
  let isChecking = true;
  let longestPause = 0;
  let lastTick = performance.now();
  const tick = () => {
    longestPause = Math.max(longestPause, performance.now() - lastTick);
    lastTick = performance.now();
    if (isChecking) setTimeout(tick);
  };
  const startedAt = performance.now();
  tick();
  await readTeamFile(file);
  isChecking = false;
  tick();
  return longestPause / (performance.now() - startedAt);
};
