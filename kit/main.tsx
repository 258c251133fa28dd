import { EnglishTexts } from '@orvelle/app-core/i18n/english-texts.tsx';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { KitPage } from './kit-page.tsx';
import { startInSystemTheme } from './theme-switch.tsx';
import './styles.css';

startInSystemTheme();
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <EnglishTexts>
      <KitPage />
    </EnglishTexts>
  </StrictMode>,
);
