/** The environment variable that brings a plan's key to its gate, as no file may hold that key. */
export const gateKeyVariable = 'VOSTREL_WEB_GATE_KEY';
