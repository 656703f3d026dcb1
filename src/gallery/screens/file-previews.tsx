import { type ReactNode, useState } from "react";
import {
  CodeFilePreview,
  DelimitedTablePreview,
  EmbeddedPage,
  FileKindIcon,
  fileExtension,
  fileKindLabel,
  fileKindOf,
  MarkdownFilePreview,
  OfficePreview,
  officeKindOf,
  PreviewSkeleton,
  ZipListingPreview,
} from "@/computer/previews";
import { useObjectUrl } from "@/computer/previews/use-object-url";

interface ChosenFile {
  readonly name: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly text: string;
}

/** Previews a local file without a bot's computer. */
export function Screen() {
  const [file, setFile] = useState<ChosenFile>();
  async function open(chosen: File | undefined) {
    if (!chosen) return;
    setFile({ name: chosen.name, bytes: new Uint8Array(await chosen.arrayBuffer()), text: await chosen.text() });
  }
  return (
    <main className="mx-auto flex w-full max-w-140 flex-col border-x bg-panel">
      <label className="flex items-center gap-2 border-b p-3">
        <FileKindIcon name={file?.name ?? ""} />
        {fileKindLabel(file?.name ?? "")}
        <input
          type="file"
          className="min-h-control min-w-0 text-ink-secondary"
          onChange={({ target }) => void open(target.files?.[0])}
        />
      </label>
      <div className="min-h-0 flex-1">{file ? <Preview key={file.name} {...file} /> : <PreviewSkeleton />}</div>
    </main>
  );
}

function Preview({ name, bytes, text }: ChosenFile): ReactNode {
  const kind = fileKindOf(name);
  const officeKind = officeKindOf(name);
  const pdfUrl = useObjectUrl(kind === "pdf" ? bytes : undefined, "application/pdf");
  if (kind === "pdf") return pdfUrl && <EmbeddedPage url={pdfUrl} title={name} />;
  if (kind === "markdown") return <MarkdownFilePreview text={text} />;
  if (fileExtension(name) === "csv") return <DelimitedTablePreview text={text} />;
  if (fileExtension(name) === "zip") return <ZipListingPreview bytes={bytes} />;
  return officeKind ? <OfficePreview kind={officeKind} bytes={bytes} /> : <CodeFilePreview text={text} />;
}
