import { useDraft } from "@/lib/drafts/use-draft";
import { translate } from "@/lib/language/translate";
import { Button } from "./button";
import { useCopy } from "./use-copy";

/** The unsent text of a conversation in which the user can no longer write, with a button that copies it. */
export function UnsentText({ draftId }: { readonly draftId: string }) {
  const text = useDraft(draftId, (draft) => draft.text.trim());
  const { isCopied, copy } = useCopy(1500);
  if (!text) return undefined;
  return (
    <div className="grid justify-items-center gap-2">
      <p dir="auto" className="wrap-anywhere max-h-40 select-text overflow-y-auto whitespace-pre-wrap text-ink">
        {translate("composer.failed.notSent", { text })}
      </p>
      <Button onClick={() => void copy(text)}>{translate(isCopied ? "rooms.copied" : "rooms.copyText")}</Button>
    </div>
  );
}
