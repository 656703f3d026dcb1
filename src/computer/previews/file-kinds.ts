export type FileKind =
  "image" | "html" | "pdf" | "video" | "audio" | "json" | "markdown" | "sheet" | "code" | "text" | "file";

export type OfficePreviewKind = "csv" | "sheet" | "deck" | "doc";

const IMAGE_EXTENSIONS = "png jpg jpeg gif webp svg bmp ico avif".split(" ");
const VIDEO_EXTENSIONS = "mp4 webm mov m4v ogv".split(" ");
const AUDIO_EXTENSIONS = "mp3 wav ogg m4a flac aac opus".split(" ");
const CODE_EXTENSIONS = [
  ..."ts tsx js jsx mjs cjs py rb go rs java kt c h cpp cs sh bash zsh".split(" "),
  ..."css scss sql toml yaml yml xml swift php vue svelte dockerfile".split(" "),
];
const TEXT_EXTENSIONS = "txt log env ini cfg conf gitignore rst lock".split(" ");

const KINDS: readonly (readonly [FileKind, readonly string[]])[] = [
  ["image", IMAGE_EXTENSIONS],
  ["html", ["html", "htm"]],
  ["pdf", ["pdf"]],
  ["video", VIDEO_EXTENSIONS],
  ["audio", AUDIO_EXTENSIONS],
  ["json", ["json", "jsonl"]],
  ["markdown", ["md", "mdx"]],
  ["sheet", ["csv", "tsv"]],
  ["code", CODE_EXTENSIONS],
  ["text", TEXT_EXTENSIONS],
];

const OFFICE_KINDS: ReadonlyMap<string, OfficePreviewKind> = new Map([
  ["csv", "csv"],
  ["tsv", "csv"],
  ["xlsx", "sheet"],
  ["pptx", "deck"],
  ["docx", "doc"],
]);

/** The extension in lower case, without the dot. A name such as ".env" has none. */
export function fileExtension(name: string): string {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : "";
}

export function fileKindOf(name: string): FileKind {
  if (/^(?:dockerfile|makefile)$/i.test(name)) return "code";
  const extension = fileExtension(name);
  return KINDS.find(([, extensions]) => extensions.includes(extension))?.[0] ?? "file";
}

export function fileKindLabel(name: string): string {
  const kind = fileKindOf(name);
  const extension = fileExtension(name).toUpperCase();
  switch (kind) {
    case "image":
    case "video":
    case "audio":
      return `${extension} ${kind}`;
    case "html":
      return "Web page";
    case "json":
      return "JSON";
    case "markdown":
      return "Markdown";
    case "code":
      return extension ? `${extension} source` : "Source";
    case "text":
      return "Text";
    case "pdf":
    case "sheet":
    case "file":
      return extension || "File";
  }
}

export function officeKindOf(path: string): OfficePreviewKind | undefined {
  return OFFICE_KINDS.get(fileExtension(path));
}
