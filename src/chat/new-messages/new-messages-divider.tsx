import { translate } from "@/lib/language/translate";
import { classNames } from "@/ui/class-names";

/** Must match the duration of the CSS transition below. */
export const DIVIDER_FADE_MS = 480;

export function NewMessagesDivider({ fading }: { readonly fading: boolean }) {
  const line = "h-px flex-1 bg-linear-to-l from-accent to-transparent opacity-50 rtl:bg-linear-to-r";
  return (
    // biome-ignore lint/a11y/useSemanticElements: an <hr> cannot contain text
    <div
      role="separator"
      aria-label={translate("chatView.newMessagesAria")}
      className={classNames(
        "grid w-full transition-[grid-template-rows,opacity,margin] duration-480",
        fading ? "-mt-3.5 grid-rows-[0fr] opacity-0" : "grid-rows-[1fr]",
      )}
    >
      <div className="flex min-h-0 items-center gap-2.5 overflow-hidden font-medium text-accent-text text-xs">
        <i className={line} />
        {translate("chatView.newMessages")}
        <i className={classNames(line, "-scale-x-100")} />
      </div>
    </div>
  );
}
