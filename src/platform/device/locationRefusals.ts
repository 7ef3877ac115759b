/**
 * What the user reads when the device gives no position at all, by what it was asked for. What only passes, such as a
 * weak signal, each tool tells by itself.
 */
export const locationRefusals = {
  /** "Minha localização" and the recording of a track. */
  map: {
    denied:
      'Permita a localização precisa nas configurações do navegador/Android e toque em Minha localização de novo.',
    unsupported: 'Este navegador não tem geolocalização. Abra em um Chrome/Safari atualizado.',
  },
  /** A vertex captured into a typed list. */
  vertex: {
    denied: 'Permita a localização para capturar o GPS.',
    unsupported: 'Este dispositivo não tem geolocalização.',
  },
  /** The position on a drawing of the CAD editor. */
  drawing: {
    denied: 'Permissão de localização negada — ative nas configurações.',
  },
} as const;
