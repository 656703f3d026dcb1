import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "Gravar uma reunião",
  "meeting.recordHint": "Gravar uma reunião: ela é transcrita e você recebe as anotações",
  "meeting.writingUp": "Escrevendo as anotações…",
  "meeting.written": "A reunião foi transcrita. O pedido das anotações espera na caixa de mensagem.",
  "meeting.stopAria": "Parar a gravação da reunião",
  "meeting.stopHint": "Parar e receber as anotações",
} satisfies MessageTable;
