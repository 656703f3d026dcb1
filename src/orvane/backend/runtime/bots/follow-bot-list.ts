import { ignored } from "@shared/errors/ignored";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { botIdOf } from "./bot-record";
import { refreshBots } from "./load-bots";
import { readActiveProjects, withLocalChanges } from "./projects";
import { listBots } from "./registry";

const CHECK_EVERY_MS = 60_000;

/**
 * Reloads the bots once a colleague, another device or another window has created, renamed, archived or deleted one,
 * which the platform does not report. Returns a function that stops it.
 */
export function followBotList(): () => void {
  return pollWhileVisible(() => {
    if (listBots().length > 0) reloadIfChanged().catch(ignored("the next poll checks again"));
  }, CHECK_EVERY_MS);
}

async function reloadIfChanged(): Promise<void> {
  const listed = withLocalChanges(await readActiveProjects());
  const knownNames = new Map(listBots().map((bot) => [botIdOf(bot), bot.project.name]));
  const isSame =
    listed.length === knownNames.size && listed.every(({ project_id: id, name }) => knownNames.get(id) === name);
  if (!isSame) await refreshBots();
}
