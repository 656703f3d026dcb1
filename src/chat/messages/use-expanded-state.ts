import { useState } from "react";
import { useAppStore } from "@/store";

interface ExpandedState {
  /** Undefined until the user folds or unfolds the message, or a search result opens it. */
  readonly isOpen: boolean | undefined;
  readonly setOpen: (isOpen: boolean) => void;
  /** Whether the words that were last scrolled to are in this message. */
  readonly isFound: boolean;
}

/** Whether a long message is unfolded. Scrolling to words in it unfolds it, because they may be in the hidden part. */
export function useExpandedState(messageId: string): ExpandedState {
  const searchNonce = useAppStore(({ focusMessage }) =>
    focusMessage?.text && focusMessage.messageId === messageId ? focusMessage.nonce : undefined,
  );
  const isFound = searchNonce !== undefined;
  const [state, setState] = useState<Pick<ExpandedState, "isOpen"> & { searchNonce: number | undefined }>({
    isOpen: isFound || undefined,
    searchNonce,
  });
  if (state.searchNonce !== searchNonce) setState({ isOpen: isFound || state.isOpen, searchNonce });
  return { isOpen: state.isOpen, isFound, setOpen: (isOpen) => setState({ isOpen, searchNonce }) };
}
