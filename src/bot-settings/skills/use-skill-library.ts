import { useEffect, useEffectEvent, useState } from "react";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import type { Bot } from "@/lib/records/bot";
import type { LibrarySkill, LibrarySkillDetail } from "@/lib/records/skill";
import { botUsage } from "@/lib/usage/usage";
import { botPath } from "../bot-api";

const LIBRARY_PATH = "/api/skill-library";

interface LibraryList {
  readonly skills: readonly LibrarySkill[];
  readonly unavailable?: boolean;
}

interface Versioned {
  readonly version: number;
}

interface Installed extends Versioned {
  /** The name of the file that keeps the replaced text, if somebody had edited that text on the bot's computer. */
  readonly keptPrevious?: string;
}

export type SkillLibrary = ReturnType<typeof useSkillLibrary>;

/** The library's state and actions. Only one change runs at a time; viewing is always allowed. */
export function useSkillLibrary(bot: Bot) {
  const list = useApiResource<LibraryList>(LIBRARY_PATH, {
    fallbackError: "Could not load your skill library.",
    reloadKey: botUsage(bot).turns, // the bot may have saved a skill
  });
  const [notice, setNotice] = useState("");
  const changes = useNamedAction<string, string>({
    title: "Your skill library",
    fallbackError: "That did not work.",
    doneNotice: (text) => ({ text }),
  });
  const [view] = useState(() => new LatestValue<LibrarySkillDetail | undefined>());
  const viewed = useLatestValue(view);

  /** `work` returns the notice that reports its success. */
  function runChange(name: string, work: (attemptId: string) => Promise<string>) {
    setNotice("");
    void changes.run(name, work, setNotice);
  }
  const loadSkill = (name: string, version?: number) =>
    view.load(() => fetchLocalApi<LibrarySkillDetail>(skillPath(name, version ? `?version=${version}` : "")));

  const newest = list.loaded.value?.skills.find(({ name }) => name === viewed.value?.name)?.version;
  const lacksNewest =
    changes.running === undefined &&
    newest !== undefined &&
    viewed.value?.versions.every(({ version }) => version !== newest);
  const reloadVersions = useEffectEvent(() => viewed.value && loadSkill(viewed.value.name, viewed.value.version));
  useEffect(() => {
    if (lacksNewest) void reloadVersions(); // a bot has saved a version meanwhile
  }, [lacksNewest]);

  return {
    list,
    viewed: viewed.value,
    notice,
    error: changes.error || (viewed.status === "failed" ? viewed.reason : ""),
    isBusy: changes.running !== undefined,
    isInstalling: (name: string) => changes.running === `install:${name}`,
    closeView: () => view.set(undefined),
    view(name: string, version?: number) {
      setNotice("");
      changes.clearError();
      void loadSkill(name, version);
    },
    install: (name: string) =>
      runChange(`install:${name}`, async (attemptId) => {
        const path = botPath(bot.id, `skill-library/${encodeURIComponent(name)}/install`);
        const request = { method: "POST", json: {}, attemptId };
        const { version, keptPrevious } = await fetchLocalApi<Installed>(path, request);
        const kept = keptPrevious ? ` The text that was edited there is kept in ${keptPrevious}.` : "";
        return `${name} v${version} is on ${bot.name} now.${kept}`;
      }),
    restore: (name: string, version: number) =>
      runChange("restore", async (attemptId) => {
        const request = { method: "POST", json: { version }, attemptId };
        const saved = await fetchLocalApi<Versioned>(skillPath(name, "/restore"), request);
        await Promise.all([list.reload(), loadSkill(name)]);
        return `Restored v${version} as v${saved.version}. Install it on a bot to use it there.`;
      }),
    remove: (name: string) =>
      runChange("remove", async () => {
        await fetchLocalApi(skillPath(name), { method: "DELETE" });
        if (view.loaded.value?.name === name) view.set(undefined);
        await list.reload();
        return `${name} is out of your library. Bots that installed it keep their copy.`;
      }),
  };
}

function skillPath(name: string, suffix = ""): string {
  return `${LIBRARY_PATH}/${encodeURIComponent(name)}${suffix}`;
}
