import { PICTURES_ORIGIN } from "@shared/design/pictures-origin";
import { useCallback, useState } from "react";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { useLoaded } from "@/lib/loading/use-loading";
import { showError } from "@/lib/notices/notices";
import { Button, Skeleton } from "@/ui";
import type { DesignSession } from "../../model/session";
import { useAgentChat, useAgentState } from "../chat/agent-chat";
import { addImageToBoard, recreateImage } from "../chat/images";
import { type PromptImage, toPromptImage } from "../chat/prompt-images";
import { imageName } from "./texts";

const MAX_SHOWN_ADDRESS = 200;

/**
 * A card for an image that a reply mentions. An external image is requested only when the user asks for it, because a
 * misled agent could leak what it has read through the URL of an image.
 */
export function ImageResultCard({ source }: { readonly source: string }) {
  const [isAllowed, setAllowed] = useState(!/^https:/i.test(source) || source.startsWith(`${PICTURES_ORIGIN}/`));
  if (isAllowed) return <LoadedImageCard source={source} />;
  return (
    <p className="flex max-w-full flex-wrap items-center gap-2 text-ink-secondary">
      <span className="wrap-anywhere">External image hidden for privacy: {source.slice(0, MAX_SHOWN_ADDRESS)}</span>
      <Button onClick={() => setAllowed(true)}>Load image</Button>
    </p>
  );
}

/** An image with buttons to use it. */
function LoadedImageCard({ source }: { readonly source: string }) {
  const chat = useAgentChat();
  const isRunning = useAgentState(({ run }) => run !== null);
  const loaded = useLoaded(useCallback(() => loadImage(chat, source), [chat, source]));
  const [size, setSize] = useState({ width: 0, height: 0 });
  if (loaded.status === "loading") return <Skeleton className="h-32 w-48 rounded-lg" />;
  if (loaded.status === "failed") return <p className="text-ink-secondary">Couldn't show {imageName(source)}.</p>;
  const image = loaded.value;

  const runAction = (action: Promise<void>) => {
    action.catch((error) => showError(bridgeErrorText(error), { title: `${image.name} could not be used` }));
  };
  return (
    <figure className="max-w-full overflow-clip rounded-lg border">
      <img
        src={image.preview}
        alt={image.name}
        draggable={false}
        className="checkerboard max-h-65 w-full object-contain"
        onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) => setSize({ width, height })}
      />
      <figcaption className="flex items-center gap-1 border-t py-1 pr-1 pl-3">
        <span className="min-w-0 flex-1 truncate pr-2 text-ink-secondary">{image.name}</span>
        <Button variant="plain" onClick={() => runAction(addImageToBoard(chat, image))}>
          Add to board
        </Button>
        <Button variant="plain" disabled={isRunning} onClick={() => runAction(recreateImage(chat, image, size))}>
          Recreate as UI
        </Button>
      </figcaption>
    </figure>
  );
}

async function loadImage({ bridge, folder }: DesignSession, source: string): Promise<PromptImage> {
  const name = imageName(source);
  if (/^data:image\//i.test(source)) return toPromptImage(source, name);
  if (!/^https:/i.test(source)) return toPromptImage(await bridge.readImage(folder, source), name);
  const fetched = await bridge.inspirationImage?.(source);
  if (!fetched) throw new Error("Design isn't available");
  return toPromptImage(`data:${fetched.mimeType};base64,${fetched.data}`, name);
}
