import { ImageIcon, ImageOff } from "lucide-react";
import { type ReactNode, use, useCallback, useRef, useState } from "react";
import { messageFilePreviewUrl } from "@/lib/attachments/message-file";
import { downloadFileName } from "@/lib/files/download-name";
import { translate } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";
import { canShowInFolder, linkLocalPath } from "@/lib/links/local-path";
import { useLoading } from "@/lib/loading/use-loading";
import { type ImageRef, ImageViewer, MessageImage } from "@/media";
import { Button } from "@/ui";
import { exclusiveClick } from "@/ui/exclusive-click";
import { useNearViewport } from "@/ui/use-near-viewport";
import { MarkdownContext } from "../markdown-context";
import { imageNameOf, isExternalImageUrl, webUrlOf } from "../source/image-url";
import { FileRefLink } from "./file-ref-link";

export interface MarkdownImageBlockProps {
  /** Already sanitised by `markdownUrlTransform`. */
  readonly src: string;
  readonly alt: string;
  /** The target of the link around the image, if there is one. */
  readonly openUrl?: string;
}

/** An image in Markdown. For privacy, an external image is not requested until the user asks for it. */
export function MarkdownImageBlock({ src, alt, openUrl = src }: MarkdownImageBlockProps) {
  useLanguage();
  const { message, isFile } = use(MarkdownContext);
  const [allowedSrc, setAllowedSrc] = useState<string>();
  if (src === "") {
    return (
      <span role="alert" className="text-danger">
        Image unavailable
      </span>
    );
  }
  const path = linkLocalPath(src);
  const isHidden = path === undefined && isExternalImageUrl(src) && src !== allowedSrc;
  const name = imageNameOf(src, alt);
  if (isFile && path !== undefined) return <FileImage key={path} path={path} name={name} />;
  const webUrl = webUrlOf(openUrl);
  return (
    <span className="my-1 block w-[min(36rem,70vw)] max-w-full">
      {isHidden ? (
        <Placeholder icon={<ImageIcon className="size-5 text-ink-tertiary" />}>
          {translate("attach.externalHidden")}
          <Button onClick={exclusiveClick(() => setAllowedSrc(src))}>{translate("attach.loadImage")}</Button>
        </Placeholder>
      ) : path !== undefined && !message ? (
        <Placeholder icon={<ImageOff className="size-5 text-ink-tertiary" />} role="alert">
          {translate("attach.oldImage")}
        </Placeholder>
      ) : (
        <OpenableImage
          image={{
            src: path !== undefined && message ? messageFilePreviewUrl(message, path) : src,
            name,
            saveName: path === undefined ? undefined : downloadFileName({ name, path }),
            openUrl: webUrl,
          }}
        />
      )}
      {/* A picture on the user's own computer can't be loaded, but the link shows it in its folder. */}
      {message && path !== undefined && canShowInFolder(path) && <FileRefLink path={path}>{name}</FileRefLink>}
      {webUrl && (
        <a
          href={webUrl}
          target="_blank"
          rel="noopener noreferrer"
          className="mt-1 inline-block text-accent-text text-sm hover:underline"
        >
          {translate("attach.openOriginal")}
        </a>
      )}
    </span>
  );
}

/** A local image in a Markdown file. Shows only its name until it has loaded, or if it cannot be loaded. */
function FileImage({ path, name }: { readonly path: string; readonly name: string }) {
  const { loadImage } = use(MarkdownContext);
  const place = useRef<HTMLSpanElement>(null);
  const isNear = useNearViewport(place);
  const load = useCallback(async () => loadImage?.(path), [loadImage, path]);
  const loaded = useLoading(load, { isEnabled: isNear && loadImage !== undefined }).loaded.value;
  // With another `loadImage`, the last picture stays until the new one has loaded.
  const [src, setSrc] = useState(loaded);
  if (loaded && loaded !== src) setSrc(loaded);
  if (src) return <img src={src} alt={name} title={path} className="checkerboard max-w-full rounded-lg" />;
  return (
    <span ref={place} title={path} className="text-ink-secondary">
      <ImageIcon className="me-1 inline align-[-0.2em]" />
      {name}
    </span>
  );
}

function OpenableImage({ image }: { readonly image: ImageRef }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <MessageImage image={image} onPreview={() => setOpen(true)} isWhole className="max-w-128" />
      {isOpen && <ImageViewer image={image} onClose={() => setOpen(false)} />}
    </>
  );
}

interface PlaceholderProps {
  readonly icon: ReactNode;
  readonly role?: "alert";
  readonly children: ReactNode;
}

function Placeholder({ icon, role, children }: PlaceholderProps) {
  return (
    <span
      role={role}
      className="flex aspect-4/3 w-full max-w-128 flex-col items-center justify-center gap-2 rounded-lg bg-inset p-4 text-center text-base text-ink-secondary"
    >
      {icon}
      {children}
    </span>
  );
}
