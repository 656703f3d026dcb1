import { useObjectUrl } from "../use-object-url";
import type { PreviewSlide } from "./read-slides";

const MAX_LINES = 8;
/** More characters than two lines can show. Without a limit, a file with megabytes of text would freeze the app. */
const SHOWN_LENGTH = 500;

/** Renders a slide at its parent's width. All sizes are fractions of that width, so it also works as a thumbnail. */
export function SlideView({ slide, index }: { readonly slide: PreviewSlide; readonly index: number }) {
  const { title, lines, image } = slide;
  const imageUrl = useObjectUrl(image?.bytes, image?.type ?? "");
  return (
    <div
      data-skin="daylight"
      className="@container relative aspect-video w-full overflow-hidden rounded-xs bg-white text-start text-ink shadow-sm"
    >
      <div className="absolute inset-[6cqw] flex gap-[4cqw]">
        <div className="wrap-anywhere min-w-0 flex-1">
          <p className="line-clamp-2 font-semibold text-[5.2cqw]/[1.15]">
            {title.slice(0, SHOWN_LENGTH) || `Slide ${index + 1}`}
          </p>
          <div className="my-[2cqw] h-[0.6cqw] w-[8cqw] rounded-full bg-accent" />
          <ul className="grid gap-[0.7cqw] text-[2.7cqw]/[1.3]">
            {lines.slice(0, MAX_LINES).map(({ text, level }, line) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: lines are identified by position
              <li key={line} className="flex gap-[1.2cqw]" style={{ paddingInlineStart: `${level * 3}cqw` }}>
                <span aria-hidden="true" className="select-none">
                  •
                </span>
                <span className="line-clamp-2">{text.slice(0, SHOWN_LENGTH)}</span>
              </li>
            ))}
          </ul>
        </div>
        {imageUrl && <img src={imageUrl} alt="" className="h-full w-[42cqw] flex-none rounded-[1cqw] object-cover" />}
      </div>
      <span className="absolute right-[2.5cqw] bottom-[2cqw] text-[1.8cqw]/none text-ink-secondary">{index + 1}</span>
    </div>
  );
}
