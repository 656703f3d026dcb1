import { useRef, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import type { Bot } from "@/lib/records/bot";
import type { LibrarySkill, LibrarySkillDetail } from "@/lib/records/skill";
import { botPath, reloadErrorOf } from "../bot-api";
import { useKeyedActions } from "../use-keyed-actions";

const LIBRARY_PATH = "/api/skill-library";

interface LibraryList {
  readonly skills: readonly LibrarySkill[];
  readonly unavailable?: boolean;
}

interface Versioned {
  readonly version: number;
}

export type SkillLibrary = ReturnType<typeof useSkillLibrary>;

/** The library's state and actions. The caller starts no change while `isBusy`; viewing is always allowed. */
export function useSkillLibrary(bot: Bot) {
  const list = useApiResource<LibraryList>(LIBRARY_PATH, { fallbackError: "Could not load your skill library." });
  const actions = useKeyedActions();
  const [viewed, setViewed] = useState<LibrarySkillDetail>();
  const [notice, setNotice] = useState("");
  const newestView = useRef(0);

  /** `work` returns the notice that reports its success. */
  function change(key: string, work: () => Promise<string>) {
    setNotice("");
    void actions.run(key, async () => setNotice(await work()));
  }
  async function load(name: string, version?: number) {
    const request = ++newestView.current;
    const skill = await fetchLocalApi<LibrarySkillDetail>(skillPath(name, version ? `?version=${version}` : ""));
    if (request === newestView.current) setViewed(skill);
  }

  const isUnavailable = list.data?.unavailable === true;
  const skills = isUnavailable ? [] : list.data?.skills;
  const isInstalling = (name: string) => actions.isRunning(`install:${name}`);
  return {
    skills,
    isUnavailable,
    viewed,
    notice,
    list,
    error: actions.error || reloadErrorOf(list),
    isBusy:
      actions.isRunning("restore") || actions.isRunning("remove") || skills?.some(({ name }) => isInstalling(name)),
    isInstalling,
    closeView: () => setViewed(undefined),
    view(name: string, version?: number) {
      setNotice("");
      void actions.run("view", () => load(name, version));
    },
    install: (name: string) =>
      change(`install:${name}`, async () => {
        const path = botPath(bot.id, `skill-library/${encodeURIComponent(name)}/install`);
        const { version } = await fetchLocalApi<Versioned>(path, { method: "POST", json: {} });
        return `${name} v${version} is on ${bot.name} now.`;
      }),
    restore: (name: string, version: number) =>
      change("restore", async () => {
        const saved = await fetchLocalApi<Versioned>(skillPath(name, "/restore"), {
          method: "POST",
          json: { version },
        });
        await Promise.all([list.reload(), load(name)]);
        return `Restored v${version} as v${saved.version}. Install it on a bot to use it there.`;
      }),
    remove: (name: string) =>
      change("remove", async () => {
        await fetchLocalApi(skillPath(name), { method: "DELETE" });
        setViewed((skill) => (skill?.name === name ? undefined : skill));
        await list.reload();
        return `${name} is out of your library. Bots that installed it keep their copy.`;
      }),
  };
}

function skillPath(name: string, suffix = ""): string {
  return `${LIBRARY_PATH}/${encodeURIComponent(name)}${suffix}`;
}
