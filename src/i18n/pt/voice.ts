import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "Host · Grok",
  "voice.grok.sharedKey": "O Grok usa a chave da xAI que já existe no espaço de trabalho.",
  "voice.grok.ready": "A chave da xAI está salva. O Grok detecta o idioma falado pelo seu texto.",
  "voice.grok.missingKey":
    "Adicione uma chave de API da xAI em Configurações → Conexões no host para usar a voz do Grok.",
  "voice.start": "Gravar uma mensagem de voz",
  "voice.startHint": "Segure para falar ou toque para gravar uma mensagem de voz (Ctrl+Shift+D)",
  "voice.send": "Enviar mensagem de voz",
  "voice.sendHint": "Enviar esta mensagem de voz · Esc descarta",
  "voice.noTranscript": "Mensagem de voz (sem transcrição)",
  "voice.uploadFailed": "Não foi possível enviar a gravação",
  "voice.play": "Reproduzir",
  "voice.playMessage": "Reproduzir gravação",
  "voice.pause": "Pausar",
  "voice.position": "Posição da reprodução",
  "voice.unavailable": "Gravação indisponível",
} satisfies MessageTable;
