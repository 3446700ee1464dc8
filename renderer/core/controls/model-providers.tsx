/*
 * Turns the text that names a provider into a label, a colour and an icon. `resolveModelProvider`
 * searches the table and makes up an entry where no row fits. The label function and the icon
 * component both go through it, so they agree on the same text.
 */
import {
  type Icon,
  IconBrandAnthropic,
  IconBrandAws,
  IconBrandDeepseek,
  IconBrandGoogle,
  IconBrandMeta,
  IconBrandOpenai,
  IconBrandWindows,
  IconBrandX,
  IconSettings,
  IconSparkles,
  IconWind,
} from '@tabler/icons-react';

export type ModelProvider = { label: string; color: string; icon: Icon };

/** The first row with a word that occurs in the provider's text decides. */
export const AI_MODEL_PROVIDERS: readonly (ModelProvider & { words: readonly string[] })[] = [
  { words: ['openai'], label: 'OpenAI', color: 'teal', icon: IconBrandOpenai },
  { words: ['anthropic', 'claude'], label: 'Anthropic', color: 'yellow', icon: IconBrandAnthropic },
  { words: ['google', 'gemini'], label: 'Google', color: 'blue', icon: IconBrandGoogle },
  { words: ['meta'], label: 'Meta', color: 'indigo', icon: IconBrandMeta },
  { words: ['microsoft', 'azure'], label: 'Microsoft', color: 'cyan', icon: IconBrandWindows },
  { words: ['amazon', 'aws'], label: 'AWS', color: 'orange', icon: IconBrandAws },
  { words: ['mistral'], label: 'Mistral AI', color: 'red', icon: IconWind },
  { words: ['deepseek'], label: 'DeepSeek', color: 'grape', icon: IconBrandDeepseek },
  { words: ['xai', 'x-ai'], label: 'xAI', color: 'gray', icon: IconBrandX },
  { words: ['configured'], label: 'Configured', color: 'gray', icon: IconSettings },
];

/**
 * Words match anywhere in the name, so the order of the rows counts: 'azure-openai' holds both
 * 'openai' and 'azure' and becomes OpenAI, whose row comes first. New words must be in lower case,
 * as the name is lowered before the search.
 */
export function resolveModelProvider(provider: string): ModelProvider {
  const name = provider.trim();
  const known = AI_MODEL_PROVIDERS.find(({ words }) =>
    words.some((word) => name.toLowerCase().includes(word)),
  );
  // An unknown name keeps its own spelling. A blank one is an empty string after trimming, which
  // `??` would let through as the label.
  return known ?? { label: name || 'Unknown', color: 'gray', icon: IconSparkles };
}

export const modelProviderLabel = (provider: string) => resolveModelProvider(provider).label;

export function ModelProviderIcon({ provider, size = 15 }: { provider: string; size?: number }) {
  const { icon: ProviderIcon } = resolveModelProvider(provider);
  return <ProviderIcon size={size} aria-hidden />;
}
