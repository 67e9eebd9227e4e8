export interface FontFamily {
  family: string;
  category: string;
}

/** A downloaded or imported font: looks refer to it by `fontName` and `file`. */
export interface LoadedFont {
  family: string;
  fontName: string;
  file: string;
  dataBase64: string;
}

export interface PresetFontFile {
  file: string;
  dataBase64: string;
}
