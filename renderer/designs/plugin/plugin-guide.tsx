/*
 * Explains how to get the plug-in and lists the steps for using it. Whether an install address is
 * set decides between a link that opens in a new tab and a disabled button.
 */
import { Button, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Where the plug-in is installed from; empty until it is published. */
const FIGMA_PLUGIN_INSTALL_URL: string = '';

/**
 * The numbers are part of the translation keys, as in figmaPlugin.step1.title. With as const they
 * stay literal types, so the keys can be checked.
 */
const steps = [1, 2, 3] as const;

export function PluginGuide() {
  const { t } = useTranslation();
  return (
    <>
      <div className="vostrel-figma-plugin__install">
        <div>
          <Text fw={600}>{t('figmaPlugin.install.title')}</Text>
          <Text size="sm">{t('figmaPlugin.install.description')}</Text>
        </div>
        {FIGMA_PLUGIN_INSTALL_URL ? (
          <Button component="a" href={FIGMA_PLUGIN_INSTALL_URL} target="_blank" rel="noopener noreferrer">
            {t('figmaPlugin.install.action')}
          </Button>
        ) : (
          <Button disabled>{t('figmaPlugin.install.pending')}</Button>
        )}
      </div>
      <ol className="vostrel-figma-plugin__steps">
        {steps.map((step) => (
          <li key={step}>
            <Text fw={600}>{t(`figmaPlugin.step${step}.title`)}</Text>
            <Text size="sm">{t(`figmaPlugin.step${step}.desc`)}</Text>
          </li>
        ))}
      </ol>
    </>
  );
}
