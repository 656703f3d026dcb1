import { useEffect, useRef, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { readStored, writeStored } from "@/lib/storage/stored";
import { type BotOrder, parseBotOrder, parseTilePositions, type TilePositions } from "../model/arrangement";
import type { TeamSection } from "../model/team-section";

const ENVIRONMENT_TIMEOUT_MS = 5000;

export interface Arrangement {
  /** False until the stored arrangement has been read. Nothing can be arranged before. */
  readonly isReady: boolean;
  readonly positions: TilePositions;
  readonly botOrder: BotOrder;
  setPositions(positions: TilePositions): void;
  setBotOrder(botOrder: BotOrder): void;
}

/**
 * The user's arrangement of the map, which this browser stores for each environment. Without an environment id it lasts
 * as long as the canvas.
 */
export function useArrangement(sections: readonly TeamSection[]): Arrangement {
  const storageKey = useRef<string>(undefined);
  const [isReady, setReady] = useState(false);
  const [positions, setPositions] = useState<TilePositions>(new Map());
  const [botOrder, setBotOrder] = useState<BotOrder>(new Map());

  useEffect(() => {
    let isGone = false;
    void fetchEnvironmentId().then((id) => {
      if (isGone) return;
      if (id !== undefined) {
        const key = `vym-team-canvas:${id}`;
        storageKey.current = key;
        setPositions(readStored(key, parseTilePositions, new Map()));
        setBotOrder(readStored(orderKey(key), parseBotOrder, new Map()));
      }
      setReady(true);
    });
    return () => {
      isGone = true;
    };
  }, []);

  return {
    isReady,
    positions,
    botOrder,
    setPositions(changed) {
      setPositions(changed);
      const shown = [...changed].filter(([team]) => sections.some(({ key }) => key === team));
      if (storageKey.current !== undefined) writeStored(storageKey.current, Object.fromEntries(shown));
    },
    setBotOrder(changed) {
      setBotOrder(changed);
      if (storageKey.current !== undefined) writeStored(orderKey(storageKey.current), Object.fromEntries(changed));
    },
  };
}

function orderKey(storageKey: string): string {
  return `${storageKey}:bot-order`;
}

async function fetchEnvironmentId(): Promise<string | undefined> {
  const options = { timeoutMs: ENVIRONMENT_TIMEOUT_MS };
  const response = await fetchLocalApi<{ readonly environmentId?: unknown }>(
    "/.well-known/opennibbbot/environment",
    options,
  ).catch(() => undefined);
  return typeof response?.environmentId === "string" ? response.environmentId : undefined;
}
