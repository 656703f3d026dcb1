import { Monitor } from "lucide-react";
import { useState } from "react";
import { useAvatarImage } from "@/lib/images/avatar-image";
import type { ToolCall } from "@/lib/records/tool-call";
import { classNames } from "@/ui/class-names";
import { portalWording } from "../activity/wording";
import { type ZoravarStep, zoravarStepOf } from "../activity/zoravar-step";
import { PointerArrow, Ripple } from "../parts/artwork";
import { Centered } from "../parts/placeholders";
import { WindowFrame, type WindowPlacement } from "./window-frame";

interface PortalScreenProps {
  readonly frame: WindowPlacement;
  readonly tool: ToolCall | undefined;
  readonly live: boolean;
}

/** The window for the latest step on the user's own computer. */
export function PortalScreen({ frame, tool, live }: PortalScreenProps) {
  const step = tool && zoravarStepOf(tool);
  const { src } = useAvatarImage(tool?.screen ?? "");
  const isRunning = live && tool?.ok === undefined;
  const caption = step && portalWording([step.label, step.target].filter(Boolean).join(" "));
  return (
    <WindowFrame {...frame} title={caption ? `This PC — ${caption}` : "This PC"}>
      {step && src ? (
        <Screenshot key={src} src={src} step={step} />
      ) : (
        <Centered>
          <Monitor
            className={classNames("size-14", isRunning ? "animate-breathe text-working" : "text-ink-tertiary")}
          />
          {caption && <p className="font-medium text-ink">{caption}</p>}
          {isRunning ? "Working on your computer…" : "On your computer"}
        </Centered>
      )}
    </WindowFrame>
  );
}

function Screenshot({ src, step: { target, at, size } }: { readonly src: string; readonly step: ZoravarStep }) {
  const [natural, setNatural] = useState<ZoravarStep["size"]>();
  const pixels = size ?? natural;
  return (
    <div className="grid size-full place-items-center bg-app [container-type:size]">
      <div className="relative" style={{ width: natural && `min(100cqw, ${(natural.w / natural.h) * 100}cqh)` }}>
        <img
          src={src}
          alt={target ? `The screen: ${portalWording(target)}` : "The screen"}
          className="w-full"
          onLoad={({ currentTarget }) => setNatural({ w: currentTarget.naturalWidth, h: currentTarget.naturalHeight })}
        />
        {at && pixels && (
          <div
            key={`${at.x},${at.y}`}
            data-pointer
            className="absolute text-(--portal-pointer)"
            style={{ left: `${(at.x / pixels.w) * 100}%`, top: `${(at.y / pixels.h) * 100}%` }}
          >
            <Ripple />
            <PointerArrow />
          </div>
        )}
      </div>
    </div>
  );
}
