import type { MessageTable } from "../en";

export const faceToFace = {
  "faceToFace.withName": "Falar ao vivo com {name}",
  "faceToFace.button": "Ao vivo",
  "faceToFace.holdToTalk": "Segure para falar",
  "faceToFace.interrupt": "Toque para interromper a fala do bot",
  "faceToFace.fallback":
    "O player do Sonvik ainda não é permitido neste app, então esta chamada funciona sem as ferramentas do Sonvik.",
  "faceToFace.muteFailed": "Não foi possível alterar o microfone. Tente novamente.",
  "faceToFace.talkFailed": "O botão para falar não funcionou. Tente novamente.",
  "faceToFace.connecting": "Conectando…",
  "faceToFace.notConnected": "Não conectado",
  "faceToFace.speaking": "Falando",
  "faceToFace.listening": "Ouvindo",
  "faceToFace.youreTalking": "Você está falando",
  "faceToFace.muted": "Microfone desativado",
  "faceToFace.saving": "Salvando a chamada…",
  "faceToFace.end": "Encerrar",
  "faceToFace.endHint": "Encerrar a chamada (Esc)",
  "faceToFace.endCall": "Encerrar chamada",
  "faceToFace.mute": "Desativar microfone",
  "faceToFace.unmute": "Ativar microfone",
  "faceToFace.micBlocked":
    "O Orvane não pode usar seu microfone. Permita isso nas configurações de privacidade do computador e tente novamente.",
  "faceToFace.micBlockedPhone":
    "O Orvane não pode usar seu microfone. Ative-o no celular em Configurações → Apps → Orvane → Permissões e tente novamente.",
  "faceToFace.tip": "Toque para iniciar uma chamada de voz. Quando você desligar, a chamada fica nesta conversa.",
  "faceToFace.minimize": "Minimizar a chamada",
  "faceToFace.bar": "Ao vivo · {time} · {name} — toque para voltar",
  "faceToFace.stop": "Parar",
  "faceToFace.tapToMute": "Toque para desativar o microfone",
  "faceToFace.onlyOnce": "Só na primeira vez. Depois disso, Ao vivo começa com um toque.",
  "faceToFace.retryTitle": "Não foi possível acessar o Orvane",
  "faceToFace.retryBody":
    "Sua chave do Sonvik está segura — foi só o Orvane que não respondeu. Verifique sua conexão e tente novamente.",
  "faceToFace.retry": "Tentar novamente",
  "faceToFace.connectTitle": "Fale com {name} ao vivo",
  "faceToFace.connectBody":
    "A voz ao vivo funciona com o Sonvik. Conecte uma vez uma chave do Sonvik para este bot e ligue de qualquer conversa. Quando você desligar, a transcrição da chamada fica na conversa.",
} satisfies MessageTable;
