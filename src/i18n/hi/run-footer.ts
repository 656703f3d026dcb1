import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "{time} तक काम किया",
  "runFooter.stepOne": "1 चरण",
  "runFooter.stepMany": "{count} चरण",
  "runFooter.replay": "फिर से देखें",
  "runFooter.replayHint": "बॉट का कंप्यूटर खोलें और उसका काम लाइव देखें",
  "runFooter.share": "शेयर करें",
  "runFooter.shareHint": "इस रन को एक वेब पेज के रूप में सहेजें जिसे आप शेयर कर सकें",
} satisfies MessageTable;
