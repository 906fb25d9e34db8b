/** A storage in memory that can refuse. */
export function memoryStorage(entries: Record<string, string> = {}): Storage & { refuse: boolean } {
  const values = new Map(Object.entries(entries));
  return {
    refuse: false,
    get length() {
      return values.size;
    },
    key: (index) => [...values.keys()][index] ?? null,
    getItem: (key) => values.get(key) ?? null,
    setItem(key, value) {
      if (this.refuse) throw new Error('QuotaExceededError');
      values.set(key, value);
    },
    removeItem: (key) => void values.delete(key),
    clear: () => values.clear(),
  };
}
