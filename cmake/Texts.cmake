# Converts the texts in assets/texts to the files that the game reads. Programs that read them need
# the target `texts`.
add_executable(make_texts tools/make-texts.cpp)
target_link_libraries(make_texts PRIVATE base)
set(assets ${PROJECT_SOURCE_DIR}/assets)
file(GLOB written_texts CONFIGURE_DEPENDS ${assets}/texts/*.json)
set(stored_texts ${assets}/builtin/preloadLang.json~ ${assets}/bundles/staticdata/lang.json~)
# Several builds share these files, so each has to notice if they are missing.
add_custom_command(OUTPUT ${stored_texts}
    COMMAND make_texts ${assets}/texts ${stored_texts}
    DEPENDS make_texts ${written_texts} VERBATIM)
add_custom_target(texts ALL DEPENDS ${stored_texts})
