/** Carries a plan's key to its gate, which no file may do. */
export const gateKeyVariable = 'VOSTREL_WEB_GATE_KEY';
