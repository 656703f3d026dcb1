import type { InspirationItem } from "@shared/design/inspiration";
import { useState } from "react";
import { Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { PLATFORM_NAMES } from "./kinds";

interface ResultCardProps {
  readonly item: InspirationItem;
  readonly isPortrait: boolean;
  readonly onOpen: () => void;
}

/** A search result as a picture with its name. A click anywhere opens it. */
export function ResultCard({ item, isPortrait, onOpen }: ResultCardProps) {
  const name = item.name || "Untitled";
  const stepCount = item.screens?.length ?? 0;
  return (
    <li className="min-w-0">
      <button type="button" className="group block w-full rounded-lg text-start" onClick={onOpen}>
        <span
          className={classNames(
            "relative block overflow-clip rounded-lg bg-raised ring ring-hairline transition-shadow group-hover:shadow-md",
            isPortrait ? "aspect-9/19" : "aspect-16/10",
          )}
        >
          {item.image && <FadingPicture src={item.image} />}
          {item.kind === "flow" && (
            <span className="absolute top-2 left-2 rounded-full bg-card px-2 py-0.5 font-medium text-xs shadow-sm">
              {stepCount} screens
            </span>
          )}
          <span
            aria-hidden="true"
            className="absolute inset-x-2 bottom-2 grid h-control translate-y-1 place-items-center rounded-md bg-accent font-medium text-accent-ink opacity-0 transition-[opacity,translate] group-hover:translate-y-0 group-hover:opacity-100 group-focus-visible:translate-y-0 group-focus-visible:opacity-100"
          >
            Recreate
          </span>
        </span>
        <span className="mt-1.5 flex items-baseline gap-2 px-0.5">
          <span className="min-w-0 flex-1 truncate">{name}</span>
          {item.platform && (
            <span className="flex-none text-2xs text-ink-secondary uppercase">{PLATFORM_NAMES[item.platform]}</span>
          )}
        </span>
      </button>
    </li>
  );
}

function FadingPicture({ src }: { readonly src: string }) {
  const [isLoaded, setLoaded] = useState(false);
  return (
    <>
      {!isLoaded && <Skeleton className="absolute inset-0" />}
      <img
        src={src}
        alt=""
        loading="lazy"
        draggable={false}
        className={classNames(
          "absolute inset-0 size-full object-cover object-top transition-opacity duration-300",
          !isLoaded && "opacity-0",
        )}
        onLoad={() => setLoaded(true)}
      />
    </>
  );
}
