import { Check } from "lucide-react";
import { useState } from "react";
import { placeKey } from "@/lib/computer/place";
import { translate } from "@/lib/language/translate";
import { Chip, ElapsedTimer, FileTypeIcon, LongText, PathCrumbs, PlaceIcon, Plate, PulseDots, ToolIcon } from "@/ui";
import { BrandMark } from "@/ui/brand-mark";
import { FolderEmoji } from "@/ui/folder-emoji";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import { Specimen, States } from "./specimen";

const TONES = [undefined, "accent", "warning", "danger", "success"] as const;
const PLACES = ["cloud", "vm", "local", "browser", "auto", "off"] as const;
const TOOLS = ["reasoning", "grep", "webfetch", "read", "edit", "bash", "todowrite", "skill", "question", "task"];
const FILES = ["logo.png", "march.csv", "package.json", "totals.ts", "notes.md", "backup.zip"];
const OUTPUT = Array.from({ length: 1000 }, (_, line) => `invoice ${line + 1} is in the books`).join("\n");

/** Display-only components: badges, icons and progress indicators. */
export function Marks() {
  const [shownAt] = useState(Date.now);
  return (
    <>
      <Specimen name="Plate">
        {(["small", "medium", "large"] as const).map((size) => (
          <States key={size}>
            {TONES.map((tone) => (
              <Plate key={tone ?? "kind"} tone={tone} size={size}>
                <Check className={size === "small" ? "size-3" : undefined} />
              </Plate>
            ))}
          </States>
        ))}
      </Specimen>
      <Specimen name="ToolIcon">
        <States>
          {TOOLS.map((name) => (
            <Chip key={name} icon={<ToolIcon name={name} className="size-3.5" />}>
              {name}
            </Chip>
          ))}
          <Chip icon={<ToolIcon name="bash" failed className="size-3.5 text-danger" />}>
            {translate("toolDetail.failed")}
          </Chip>
        </States>
      </Specimen>
      <Specimen name="PlaceIcon">
        <States>
          {PLACES.map((place) => (
            <Chip key={place} icon={<PlaceIcon place={place} className="size-3.5" />}>
              {translate(placeKey(place))}
            </Chip>
          ))}
        </States>
      </Specimen>
      <Specimen name="FileTypeIcon">
        <States>
          <Chip icon={<FileTypeIcon name="books" isFolder className="size-3.5" />}>books</Chip>
          {FILES.map((name) => (
            <Chip key={name} icon={<FileTypeIcon name={name} className="size-3.5" />}>
              {name}
            </Chip>
          ))}
        </States>
      </Specimen>
      <Specimen name="BrandMark, FolderEmoji, PulseDots, ElapsedTimer">
        <div className="flex items-center gap-4">
          <BrandMark className="size-5" />
          <FolderEmoji />
          <FolderEmoji emoji="🌱" />
          <PulseDots />
          <ElapsedTimer since={shownAt} />
        </div>
      </Specimen>
      <Specimen name="PathCrumbs">
        <PathCrumbs path="/workspace/books/2026/march" />
      </Specimen>
      <Specimen name="LongText">
        <LongText text={OUTPUT} className="max-h-24 w-full max-w-100 overflow-y-auto rounded-md bg-inset p-3 text-sm" />
      </Specimen>
      <Specimen name="HtmlPreviewFrame">
        <HtmlPreviewFrame title="hello.html" html="<h1>Hello</h1>" className="h-24 w-full max-w-100 rounded-lg" />
      </Specimen>
    </>
  );
}
