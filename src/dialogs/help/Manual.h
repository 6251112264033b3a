#pragma once

#include "core/text/NyString.h"

class NyControl;

// Writes the manual of the control and of all that is visible within it: a page of HTML, and its pictures in
// the folder "images" beside it. When it throws, a page that was there before stays.
//
// The module's documentation folder adds "styles.css" and the texts DTAGS (in the head), DBEGIN, DBEGINMAIN
// (only for the main editor) and DEND. A "styles.css" beside the page has the last word. Whoever writes a
// manual can add chapters in their own documents: GENDOC_INTRO.txt, GENDOC_1.txt to GENDOC_9.txt and
// GENDOC_OUTRO.txt.
void GenerateDocumentation(NyControl& control, const NyString& path);

// Where the writers of manuals keep their chapters and find their screenshots.
NyString GetAuthorsFolder();
