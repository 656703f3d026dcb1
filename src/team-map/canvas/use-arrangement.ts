import { useEffect, useMemo, useState } from "react";
import { useLoaded } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { createKeyListeners } from "@/lib/storage/key-listeners";
import { readStored, writeStored } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";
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
 * The user's arrangement of the map, which this browser stores for each environment. Without an environment id, the
 * arrangement is kept only until the canvas unmounts.
 */
export function useArrangement(sections: readonly TeamSection[]): Arrangement {
  const environment = useLoaded(fetchEnvironmentId);
  const storageKey = environment.value ? (`vym-team-canvas:${environment.value}` as const) : undefined;
  const stored = useMemo(
    () => ({
      positions: storageKey ? readPositions(storageKey) : new Map(),
      botOrder: storageKey ? readBotOrder(storageKey) : new Map(),
    }),
    [storageKey],
  );
  const [positions = stored.positions, setPositions] = useState<TilePositions>();
  const [botOrder = stored.botOrder, setBotOrder] = useState<BotOrder>();

  // Follow the changes of other windows. Without this, the next change here would overwrite them.
  useEffect(() => {
    if (!storageKey) return undefined;
    const stops = [
      createKeyListeners(storageKey).watch(() => setPositions(readPositions(storageKey))),
      createKeyListeners(orderKey(storageKey)).watch(() => setBotOrder(readBotOrder(storageKey))),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [storageKey]);

  return {
    isReady: environment.status !== "loading",
    positions,
    botOrder,
    setPositions(changed) {
      setPositions(changed);
      const shown = [...changed].filter(([team]) => sections.some(({ key }) => key === team));
      if (storageKey) writeStored(storageKey, Object.fromEntries(shown));
    },
    setBotOrder(changed) {
      setBotOrder(changed);
      if (storageKey) writeStored(orderKey(storageKey), Object.fromEntries(changed));
    },
  };
}

type PositionsKey = `vym-team-canvas:${string}`;

function readPositions(key: PositionsKey): TilePositions {
  return readStored(key, parseTilePositions, new Map());
}

function readBotOrder(key: PositionsKey): BotOrder {
  return readStored(orderKey(key), parseBotOrder, new Map());
}

function orderKey(positionsKey: PositionsKey): StoredKey {
  return `${positionsKey}:bot-order`;
}

async function fetchEnvironmentId(): Promise<string | undefined> {
  const options = { timeoutMs: ENVIRONMENT_TIMEOUT_MS };
  const response = await fetchLocalApi<{ readonly environmentId?: unknown }>(
    "/.well-known/opennibbbot/environment",
    options,
  );
  return typeof response.environmentId === "string" ? response.environmentId : undefined;
}
