import { useRef, useState } from 'react';
import type { MarkdownEditorHandle } from '../../../components/app/markdown-editor.tsx';

interface UsePlaceholderInsertionArgs {
  title: string;
  setTitle(title: string): void;
}

/** Inserts a placeholder at the caret of the field that had the focus last. */
export function usePlaceholderInsertion({ title, setTitle }: UsePlaceholderInsertionArgs) {
  const titleInputRef = useRef<HTMLInputElement>(null);
  const messageEditorRef = useRef<MarkdownEditorHandle>(null);
  const titleCaret = useRef(0);
  const [activeField, setActiveField] = useState<'title' | 'message'>('message');

  function insertPlaceholder(key: string) {
    const token = `{${key}}`;
    if (activeField === 'message') return messageEditorRef.current?.insertText(token);
    const at = titleInputRef.current?.selectionStart ?? titleCaret.current;
    const after = at + token.length;
    setTitle(title.slice(0, at) + token + title.slice(at));
    titleCaret.current = after;
    // The field's new value moves the caret to its end, so the caret is put back after it.
    requestAnimationFrame(() => {
      titleInputRef.current?.focus();
      titleInputRef.current?.setSelectionRange(after, after);
    });
  }

  return {
    titleInputRef,
    messageEditorRef,
    activeField,
    insertPlaceholder,
    onTitleFocus: () => setActiveField('title'),
    onMessageFocus: () => setActiveField('message'),
    onTitleBlur() {
      titleCaret.current = titleInputRef.current?.selectionStart ?? title.length;
    },
  };
}
