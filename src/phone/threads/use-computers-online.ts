import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { useIsCurrentScreen } from "../stack/phone-screen-stack";

const POLL_MS = 20_000;

/** Whether each of the user's computers is online, by device id. A computer is missing while its state is unknown. */
export function useComputersOnline(deviceIds: readonly string[]): Readonly<Record<string, boolean>> {
  const [online, setOnline] = useState<Readonly<Record<string, boolean>>>({});
  const isShown = useIsCurrentScreen();
  const list = [...new Set(deviceIds)].sort().join("\n");
  useEffect(() => {
    if (!isShown || list === "") return undefined;
    return pollWhileVisible(
      () => {
        for (const id of list.split("\n")) {
          fetchLocalApi<{ readonly online: boolean | null }>(`/api/computers/${encodeURIComponent(id)}/online`)
            .then(({ online: isOnline }) => isOnline)
            .catch(ignored("the computer then counts as unknown", null))
            .then((isOnline) =>
              setOnline(({ [id]: _, ...others }) => (isOnline === null ? others : { ...others, [id]: isOnline })),
            );
        }
      },
      POLL_MS,
      { immediately: true },
    );
  }, [isShown, list]);
  return online;
}
