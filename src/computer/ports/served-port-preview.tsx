import { ArrowRight, Globe } from "lucide-react";
import { type FormEvent, useCallback, useMemo, useState } from "react";
import { ServicePreview } from "@/chat";
import { translate } from "@/lib/language/translate";
import { useLoading } from "@/lib/loading/use-loading";
import type { Bot } from "@/lib/records/bot";
import {
  detectPreviewTargets,
  fetchServedPage,
  type PreviewTarget,
  parsePreviewTarget,
  previewTargetLabel,
} from "@/lib/workspace/preview-target";
import { Banner, Button, Chip, TextField } from "@/ui";

/** The Browser tab: shows a page that is served on the computer of the bot's current thread. */
export function ServedPortPreview({ bot: { id: botId, threadId, messages } }: { readonly bot: Bot }) {
  const detected = useMemo(() => detectPreviewTargets(messages), [messages]);
  const [address, setAddress] = useState("");
  const [selected, setSelected] = useState<PreviewTarget>();
  const [addressError, setAddressError] = useState("");
  const load = useCallback(
    async () => selected && fetchServedPage({ botId, threadId }, selected),
    [botId, threadId, selected],
  );
  const { loaded } = useLoading(load);
  const error = addressError || (loaded.status === "failed" ? loaded.reason : "");
  if (!selected && detected[0]) showTarget(detected[0]);

  function showTarget(target: PreviewTarget) {
    setSelected({ ...target });
    setAddress(previewTargetLabel(target));
    setAddressError("");
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    const target = parsePreviewTarget(address);
    if (target) showTarget(target);
    else setAddressError(translate("computer.preview.badAddress"));
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col gap-2 p-3">
      <form className="flex gap-2" onSubmit={submit}>
        <TextField
          label={translate("computer.preview.address")}
          placeholder={translate("computer.preview.placeholder")}
          icon={<Globe />}
          spellCheck={false}
          autoCapitalize="none"
          className="min-w-0 flex-1 font-mono"
          value={address}
          onChange={({ target }) => setAddress(target.value)}
        />
        <Button type="submit" size="large" icon={<ArrowRight />}>
          {translate("computer.preview.open")}
        </Button>
      </form>
      {detected.length > 0 && (
        <div className="flex flex-wrap items-center gap-1.5 text-ink-secondary text-sm">
          {translate("computer.preview.detected")}
          {detected.map((target) => (
            <Chip
              key={target.port}
              outlined
              aria-pressed={target.port === selected?.port}
              className="font-mono aria-pressed:bg-raised aria-pressed:text-ink"
              onClick={() => showTarget(target)}
            >
              <span className="truncate">{previewTargetLabel(target)}</span>
            </Chip>
          ))}
        </div>
      )}
      {error && <Banner>{error}</Banner>}
      {loaded.value ? (
        <ServicePreview key={loaded.value.url} fill {...loaded.value} command={selected?.command} />
      ) : (
        <div className="flex flex-1 flex-col items-center justify-center gap-2 rounded-lg border border-dashed p-6 text-center text-ink-secondary">
          <Globe className="size-6 text-ink-tertiary" />
          {translate(loaded.status === "loading" ? "computer.preview.connecting" : "computer.preview.empty")}
        </div>
      )}
    </div>
  );
}
