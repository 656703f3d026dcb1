import { useContext, useSyncExternalStore } from "react";
import { resolveTokens } from "../../model/tokens/references";
import { tokenTables } from "../../model/tokens/token-modes";
import { DesignSessionContext } from "../../session-context";

const subscribeToNothing = () => () => {};

/** The text of tokens.css; empty outside an open design. */
export function useTokens(): string {
  const document = useContext(DesignSessionContext)?.document;
  return useSyncExternalStore(document?.subscribe ?? subscribeToNothing, () => document?.get().snapshot?.tokens ?? "");
}

/** A CSS value with the design's default values in place of its references, for use outside a board. */
export function useResolvedValue(value: string): string {
  return resolveTokens(value, tokenTables(useTokens()).defaults);
}
