import { AttachmentsBlock, BotScreenImage, SavedFileChip } from "@/media";
import { Specimen, States } from "./specimen";

/** This message does not exist, so downloading its files shows the error state. */
const MESSAGE = { threadId: "sample", messageId: "sample" };

const picture = (colour: string, width: number, height: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${colour}"/><circle cx="50%" cy="50%" r="80" fill="white" opacity=".4"/></svg>`;

const PICTURES = [picture("teal", 800, 600), picture("indigo", 1200, 500), picture("tomato", 400, 900)].map((svg) => ({
  path: `data:image/svg+xml,${encodeURIComponent(svg)}`,
  name: "",
}));

const FILES = [
  { path: "out/film.mp4", name: "film.mp4", linked: true },
  { path: "report.csv", name: "report.csv", linked: true },
  { path: "C:\\notes.md", name: "notes.md" },
];

export function Attachments() {
  return (
    <>
      <Specimen name="AttachmentsBlock, ImageViewer">
        <AttachmentsBlock images={PICTURES} files={FILES} message={MESSAGE} />
      </Specimen>
      <Specimen name="SavedFileChip, BotScreenImage">
        <States>
          {FILES.map((file) => (
            <SavedFileChip key={file.path} file={file} message={MESSAGE} />
          ))}
        </States>
        <BotScreenImage id="sample" png={btoa(picture("slategray", 640, 360))} mime="image/svg+xml" />
      </Specimen>
    </>
  );
}
