import { translate } from "@/lib/language/translate";
import { errorHeadline } from "@/lib/turn-errors/error-headline";
import { useAppStore, useDispatch } from "@/store";
import { Banner } from "@/ui";
import { leavesFocusToThread } from "./column/thread-focus";

/** Shows the store's current error and notice as dismissible banners. */
export function StoreBanners() {
  const { error, notice } = useAppStore((state) => ({ error: state.error, notice: state.notice }));
  const dispatch = useDispatch();
  if (!error && !notice) return null;
  const headline = error ? errorHeadline(error) : undefined;
  return (
    <div ref={leavesFocusToThread} className="mx-auto flex w-full max-w-184 flex-col gap-2 px-4 pt-3">
      {error && (
        <Banner details={headline && error} onClose={() => dispatch({ type: "error", message: null })}>
          {headline ?? error}
        </Banner>
      )}
      {notice && (
        <Banner tone="accent" onClose={() => dispatch({ type: "notice", notice: null })}>
          {notice.botName ? translate("thread.goneShowing", { name: notice.botName }) : translate("thread.gone")}
        </Banner>
      )}
    </div>
  );
}
