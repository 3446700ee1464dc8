type PaymentResult = {
  /** Present when the payment failed or was cancelled. */
  code?: string | null;
  message?: string | null;
  billingKey?: string | null;
};

type Request = Record<string, unknown>;

/** The provider's own window for card details. Without a result, the browser has been sent to another page. */
export type PaymentSdk = {
  requestPayment(request: Request): Promise<PaymentResult | undefined>;
  requestIssueBillingKey(request: Request): Promise<PaymentResult | undefined>;
};

declare global {
  interface Window {
    PortOne?: PaymentSdk;
  }
}

const scriptAddress = 'https://cdn.portone.io/v2/browser-sdk.js';
let loading: Promise<PaymentSdk> | undefined;

/** Loads the provider's script when somebody pays for the first time; one that failed to load is tried anew. */
export function loadPaymentSdk(): Promise<PaymentSdk> {
  loading ??= addScript().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function addScript(): Promise<PaymentSdk> {
  if (window.PortOne) return window.PortOne;
  const script = document.createElement('script');
  script.src = scriptAddress;
  await new Promise((resolve, reject) => {
    script.onload = resolve;
    script.onerror = () => reject(new Error('The payment script could not be loaded.'));
    document.head.append(script);
  }).catch((error) => {
    script.remove();
    throw error;
  });
  if (!window.PortOne) throw new Error('The payment script does not offer payments.');
  return window.PortOne;
}
