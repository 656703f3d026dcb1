import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { Button, SettingsCard, Spinner, StatusTag } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useScreenShare } from "./use-screen-share";

/** On Linux, a view-only preview of the user's own screen. It gives bots no control. */
export function ScreenShareCard() {
  const { capabilities } = useCapabilities();
  return capabilities.host.platform === "linux" && <LinuxScreenShare />;
}

function LinuxScreenShare() {
  const { capabilities, ready } = useCapabilities();
  const { available, interaction } = capabilities.screenPreview;
  const { phase, messageKey, source, video, start, stop } = useScreenShare(available);
  const isStreaming = phase === "streaming";
  const isPicker = interaction === "portal-picker";
  const status = ready ? (available ? messageKey : "computer.screen.unavailable") : "computer.screen.checking";
  const buttonLabelKey = () => {
    if (phase === "requesting") return "computer.screen.choosing";
    if (isStreaming) return "computer.screen.stop";
    if (phase !== "idle") return "computer.linux.tryAgain";
    return isPicker ? "computer.screen.choose" : "computer.screen.start";
  };
  return (
    <SettingsCard
      title={translate("computer.screen.title")}
      subtitle={translate("computer.screen.subtitle")}
      action={<StatusTag>{translate("computer.screen.badge")}</StatusTag>}
    >
      <div className="grid aspect-16/10 place-items-center overflow-hidden rounded-md bg-inset">
        <video
          ref={video}
          autoPlay
          muted
          playsInline
          aria-label={translate("computer.screen.videoAria")}
          className={classNames("size-full object-contain", !isStreaming && "hidden")}
        />
        {!isStreaming && (
          <p role="status" className="flex max-w-80 items-center gap-2 text-balance p-4 text-center text-ink-secondary">
            {phase === "requesting" && <Spinner />}
            {translate(status)}
          </p>
        )}
      </div>
      {isStreaming && (
        <p className="mt-2 flex items-center gap-2 text-ink-secondary text-sm">
          <span className="min-w-0 flex-1 truncate">
            {source || translate(isPicker ? "computer.screen.selected" : "vm.dest.local")}
          </span>
          <span className="size-1.5 rounded-full bg-success" />
          <span>{translate("computer.screen.sharing")}</span>
        </p>
      )}
      <Button
        className="mt-3"
        disabled={phase === "requesting" || (!available && !isStreaming)}
        onClick={isStreaming ? stop : () => void start()}
      >
        {translate(buttonLabelKey())}
      </Button>
    </SettingsCard>
  );
}
